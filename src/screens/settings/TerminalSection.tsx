import { StyleSheet, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { openRoute } from "../navigation";

/**
 * Shows what the device is used for (`tag`), with a button that opens the steps for binding it to a
 * terminal.
 */
export function TerminalSection({ tag }: { tag: string }) {
  const { t } = useLang();
  return (
    <View style={styles.section}>
      <View>
        <AppText weight="semibold" size={16}>
          {t("settings.claimTerminal")}
        </AppText>
        <AppText size={14} color={colors.muted}>
          {t("settings.claimSub")}
        </AppText>
        <AppText size={14}>{tag}</AppText>
      </View>
      <AppButton
        size="md"
        variant="secondary"
        title={t("rebind_button")}
        onPress={() => openRoute("SelectBranch")}
      />
    </View>
  );
}

const styles = StyleSheet.create({ section: { gap: 8, paddingVertical: 10 } });
