/*
 * Shows the address of the server in use and, once revealed, lets the user pick an environment or
 * type an address. The choice is kept in the session's server module, and the state here is a copy
 * for drawing. Both ways of changing it are given `guardSettingsEdit` to ask first.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { isServerSetAtBuild } from "../../backend/api/apiMode";
import { SERVER_ENVS, type ServerEnv } from "../../session/environments";
import { getBaseUrl, getServerEnv, setServerEnv } from "../../session/server";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { ServerAddressField } from "../terminal/ServerAddressField";
import { guardSettingsEdit } from "./guardSettingsEdit";

/**
 * The `Record` type demands a name for every environment, so adding one to `ServerEnv` without a
 * name here fails to compile.
 */
const NAMES: Readonly<Record<ServerEnv, string>> = {
  prod: "Prod",
  dev: "Dev",
  staging: "Staging",
  custom: "Custom",
};

/**
 * Shows which server the device uses. `isRevealed`: also shows the buttons with which the user can
 * choose another one. They are disabled if the server was set when the app was built.
 */
export function ServerSection({ isRevealed }: { isRevealed: boolean }) {
  const { t } = useLang();
  const [env, setEnv] = useState(getServerEnv);
  // Saving a custom address leaves `env` at "custom", so that state can't cause a render. Setting
  // a new object does, since it never equals the last one, and `getBaseUrl` is then read again.
  const [, renderAgain] = useState({});
  const isFixed = isServerSetAtBuild();

  const choose = async (next: ServerEnv) => {
    // If the guard refuses, neither the stored setting nor the marked button changes.
    if (!(await guardSettingsEdit())) return;
    // Stored before the state is set, so that the render that follows reads the new server's
    // address.
    setServerEnv(next);
    setEnv(next);
  };

  return (
    <View style={styles.section}>
      <View>
        <AppText weight="semibold" size={16}>
          {t("settings.server")}
        </AppText>
        <AppText size={14} color={colors.muted}>
          {getBaseUrl() || t("settings.noServer")}
        </AppText>
      </View>
      {isRevealed ? (
        <View style={styles.choices}>
          {SERVER_ENVS.map((each) => (
            <AppButton
              key={each}
              size="sm"
              variant={each === env ? "navy" : "secondary"}
              disabled={isFixed}
              title={NAMES[each]}
              onPress={() => choose(each)}
              style={styles.choice}
            />
          ))}
        </View>
      ) : null}
      {isRevealed && env === "custom" ? (
        <ServerAddressField
          disabled={isFixed}
          mayTry={guardSettingsEdit}
          onSaved={() => renderAgain({})}
        />
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  section: { gap: 8, paddingVertical: 10 },
  choices: { flexDirection: "row", gap: 8 },
  choice: { flex: 1, width: undefined, paddingHorizontal: 4 },
});
