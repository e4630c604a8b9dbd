import { useEffect, useState } from "react";
import { StyleSheet, View } from "react-native";
import { normTerminals } from "../../staff/signIn/answer";
import type { PickStage } from "../../staff/signIn/passwordStage";
import { defaultTerminalChoice, submitTerminalChoice } from "../../staff/signIn/terminalStage";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { ErrorRow } from "../../ui/ErrorRow";
import { TextLink } from "../../ui/TextLink";
import { colors } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { useRequestSignal } from "../../ui/useRequestSignal";
import { ChoiceRow } from "./ChoiceRow";
import { TerminalPinField } from "./TerminalPinField";

/**
 * Lets a user who signs in on a device without a terminal choose one. The device is then bound to
 * it.
 */
export function TerminalChoiceForm({ stage, onClose }: { stage: PickStage; onClose: () => void }) {
  const { t } = useLang();
  const [busy, run] = useBusy();
  const nextSignal = useRequestSignal();
  const [defaultChoice] = useState(() => defaultTerminalChoice(stage));
  const [choice, setChoice] = useState(defaultChoice);
  const [error, setError] = useState("");
  const [asksTerminalPin, setAsksTerminalPin] = useState(false);

  const submit = () =>
    run(async () => {
      setError("");
      const signal = nextSignal();
      const outcome = await submitTerminalChoice(stage, choice, signal);
      if (signal.aborted) return;
      if (outcome.kind === "pin") return onClose();
      if (outcome.asksTerminalPin) {
        setAsksTerminalPin(true);
        setChoice({ ...choice, terminalPin: "" });
      }
      setError(outcome.text);
    });

  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when there is nothing to choose
  useEffect(() => {
    if (defaultChoice.isOnly) void submit();
  }, []);

  const terminals = normTerminals(stage.terminals, choice.branchId);
  const canSubmit = !busy && choice.terminalId !== "";
  return (
    <View style={styles.form}>
      <View>
        <AppText accessibilityRole="header" weight="bold" size={20}>
          {t("pick_terminal_title")}
        </AppText>
        <AppText size={15} color={colors.muted} style={styles.hint}>
          {t("pick_terminal_hint")}
        </AppText>
      </View>
      {error ? <ErrorRow text={error} /> : null}
      {stage.branches.length > 1 ? (
        <ChoiceRow
          label={t("pick_branch_label")}
          choices={stage.branches}
          chosenId={choice.branchId}
          onChoose={(branchId) => setChoice({ ...choice, branchId, terminalId: "" })}
        />
      ) : null}
      <ChoiceRow
        label={t("pick_terminal_label")}
        choices={terminals.map(({ id, name, code }) => ({ id, name: name || code }))}
        chosenId={choice.terminalId}
        onChoose={(terminalId) => setChoice({ ...choice, terminalId })}
        emptyText={t("pick_terminal_empty")}
      />
      {asksTerminalPin ? (
        <TerminalPinField
          value={choice.terminalPin}
          onChangeText={(terminalPin) => {
            setChoice({ ...choice, terminalPin });
            setError("");
          }}
          returnKeyType="go"
          onSubmitEditing={() => canSubmit && submit()}
          error={error !== ""}
        />
      ) : null}
      <View>
        <AppButton
          title={t(busy ? "login_verifying" : "pick_terminal_continue")}
          disabled={!canSubmit}
          onPress={submit}
        />
        <TextLink title={t("c_back")} onPress={onClose} style={styles.back} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  form: { gap: 20 },
  hint: { marginTop: 6, lineHeight: 22 },
  back: { alignSelf: "center", marginTop: 8 },
});
