import { useState } from "react";
import { ActivityIndicator, StyleSheet, View } from "react-native";
import { getApiMode, isServerSetAtBuild } from "../../backend/api/apiMode";
import { fetchMyBranches } from "../../backend/api/terminalApi";
import { setServerEnv } from "../../session/server";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { AppInput } from "../../ui/Input";
import { Search } from "../../ui/icons";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { useRequest } from "../../ui/useRequest";
import { openRoute } from "../navigation";
import { BindingStepScreen } from "../terminal/BindingStepScreen";
import { LoadFailedNotice } from "../terminal/LoadFailedNotice";
import { ServerAddressField } from "../terminal/ServerAddressField";
import { useTerminalBinding } from "../terminal/useTerminalBinding";
import { BoundTerminalPanel } from "./BoundTerminalPanel";
import { BranchCard } from "./BranchCard";
import { BUILT_IN_BRANCHES, findBranches } from "./builtInBranches";

/** The first step of binding a device to a terminal: choosing its branch. */
export function SelectBranchScreen() {
  const { t } = useLang();
  const binding = useTerminalBinding();
  const [answer, reload] = useRequest(fetchMyBranches);
  const [chosenId, setChosenId] = useState<string | null>(null);
  const [search, setSearch] = useState("");

  const branches = answer?.ok ? answer.data.branches : [];
  const listed = branches.length > 0 ? branches : BUILT_IN_BRANCHES;
  const found = findBranches(listed, search);
  // Until the user chooses a branch, the one that the device is bound to is selected, or else the
  // backend's first.
  const selected = listed.find(({ id }) => id === (chosenId ?? binding?.branchId)) ?? branches[0];
  const switchToCustomServer = () => {
    setServerEnv("custom");
    void reload();
  };
  const openTerminalPicker = () => {
    if (selected) {
      openRoute("TerminalPicker", { branchId: selected.id, branchName: selected.name });
    }
  };

  return (
    <BindingStepScreen
      step={1}
      title={t("branch_pick_title")}
      lead={t("sel_desc")}
      footer={
        <AppButton
          title={t(binding ? "rebind_button" : "sel_choose")}
          disabled={!answer?.ok || !selected}
          onPress={openTerminalPicker}
        />
      }
    >
      {binding ? <BoundTerminalPanel binding={binding} /> : null}
      {answer ? (
        <>
          {answer.ok ? null : <LoadFailedNotice onRetry={reload} />}
          {binding || isServerSetAtBuild() || getApiMode() === "dummy" ? null : (
            <ServerAddressField onSaved={switchToCustomServer} />
          )}
          {branches.length === 0 ? (
            <AppText size={13} color={colors.muted} style={styles.builtIn}>
              {t("mode_local") + t("sel_built_in")}
            </AppText>
          ) : null}
          <View style={styles.search}>
            <AppInput
              value={search}
              onChangeText={setSearch}
              placeholder={t("sel_search_ph")}
              accessibilityLabel={t("sel_search_ph")}
              autoCorrect={false}
              boxStyle={styles.searchBox}
            />
            <View pointerEvents="none" style={styles.searchGlyph}>
              <Search color={colors.faint} size={20} />
            </View>
          </View>
          <View style={styles.cards}>
            {found.map((branch) => (
              <BranchCard
                key={branch.id}
                branch={branch}
                selected={branch.id === selected?.id}
                onPress={() => setChosenId(branch.id)}
              />
            ))}
            {found.length === 0 ? (
              <AppText color={colors.muted} style={styles.empty}>
                {t("sel_empty")}
              </AppText>
            ) : null}
          </View>
        </>
      ) : (
        <ActivityIndicator color={colors.orange} style={styles.spinner} />
      )}
    </BindingStepScreen>
  );
}

const styles = StyleSheet.create({
  spinner: { marginTop: 40 },
  builtIn: { marginTop: 12 },
  search: { marginTop: 16 },
  searchBox: { paddingLeft: 46 },
  searchGlyph: { position: "absolute", left: 16, top: 0, bottom: 0, justifyContent: "center" },
  cards: { gap: 10, marginTop: 14 },
  empty: { marginTop: 24, textAlign: "center" },
});
