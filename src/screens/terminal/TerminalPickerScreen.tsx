import { useCallback } from "react";
import { ActivityIndicator, StyleSheet, View } from "react-native";
import {
  fetchBranchTerminals,
  noAnswerFailure,
  type TerminalInfo,
} from "../../backend/api/terminalApi";
import { AppText } from "../../ui/AppText";
import { Tablet } from "../../ui/icons";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { useRequest } from "../../ui/useRequest";
import { openRoute, useRouteParams } from "../navigation";
import { BindingStepScreen } from "./BindingStepScreen";
import { LoadFailedNotice } from "./LoadFailedNotice";
import { TerminalCard } from "./TerminalCard";

/** The second step of binding a device: the user chooses a terminal of the branch. */
export function TerminalPickerScreen() {
  const { t } = useLang();
  const params = useRouteParams<"TerminalPicker">();
  const branchId = params.branchId.trim();
  const branchName = params.branchName.trim() || branchId;
  const [answer, reload] = useRequest(
    useCallback(
      async () => (branchId ? fetchBranchTerminals(branchId) : noAnswerFailure()),
      [branchId],
    ),
  );
  const terminals = answer?.ok ? answer.data.terminals : [];

  const openTerminalPin = ({ terminalId, terminalCode, name, tag }: TerminalInfo) =>
    openRoute("TerminalPin", {
      branchId,
      branchName,
      terminalId,
      terminalCode,
      terminalName: name,
      tag,
    });

  return (
    <BindingStepScreen step={2} title={t("terminal_pick_title")} lead={branchName}>
      {answer?.ok === false ? <LoadFailedNotice onRetry={reload} /> : null}
      {answer?.ok && answer.fromDummy ? (
        <AppText size={13} color={colors.muted} style={styles.builtIn}>
          {t("mode_local") + t("terminal_built_in")}
        </AppText>
      ) : null}
      {answer ? (
        <View style={styles.cards}>
          {terminals.map((terminal) => (
            <TerminalCard
              key={terminal.terminalId}
              terminal={terminal}
              onPress={() => openTerminalPin(terminal)}
            />
          ))}
          {answer.ok && terminals.length === 0 ? (
            <View style={styles.empty}>
              <Tablet color={colors.faint} size={40} />
              <AppText size={15} color={colors.muted} style={styles.emptyText}>
                {t("pick_terminal_empty")}
              </AppText>
            </View>
          ) : null}
        </View>
      ) : (
        <ActivityIndicator color={colors.orange} style={styles.spinner} />
      )}
    </BindingStepScreen>
  );
}

const styles = StyleSheet.create({
  builtIn: { marginTop: 12 },
  cards: { gap: 10, marginTop: 20 },
  empty: { alignItems: "center", gap: 12, paddingVertical: 40 },
  emptyText: { textAlign: "center" },
  spinner: { marginTop: 40 },
});
