/*
 * Moves the user from choice to choice by keeping one `step` in state, which decides whether a
 * sheet, the PIN dialog or an error is on show. The button loads the branches, a chosen branch
 * loads its terminals, and a chosen terminal opens the PIN dialog without a request. The submitted
 * PIN goes to `bind`, which opens the progress screen on success. Requests go through `run`, whose
 * `busy` flag disables the button and is passed to the dialog.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { isLoggedIn } from "../../session/session";
import {
  bindChosenTerminal,
  type InstallChoice,
  type InstallStep,
  listBranches,
  listTerminals,
} from "../../staff/terminal/installTerminal";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { ErrorRow } from "../../ui/ErrorRow";
import { colors } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { openRoute, waitForNewStack } from "../navigation";
import { setupPanelStyle } from "../terminal/setupPanelStyle";
import { useTerminalBinding } from "../terminal/useTerminalBinding";
import { BoundTerminalNotice } from "./BoundTerminalNotice";
import { BranchSheet, TerminalSheet } from "./ChoiceSheets";
import { TerminalPinDialog } from "./TerminalPinDialog";

/**
 * Binds the device to a terminal: the user chooses a branch and one of its terminals, and types the
 * terminal's PIN.
 */
export function BindTerminalCard() {
  const { t } = useLang();
  const [busy, run] = useBusy();
  // "start" is both the resting state and the place where an error is shown below the card, so a
  // new attempt clears that error by setting a plain "start".
  const [step, setStep] = useState<InstallStep>({ at: "start" });
  const binding = useTerminalBinding();

  // Also serves as the sign that the user gave up: `bind` recognises a dialog closed during its
  // request by finding "start" here.
  const closeSheet = () => setStep({ at: "start" });
  // The old sheet closes before the request begins, so the same choice can't be tapped twice while
  // the next list is loading.
  const showNextStep = (next: () => Promise<InstallStep>) =>
    run(async () => {
      closeSheet();
      setStep(await next());
    });
  const bind = (choice: InstallChoice, pin: string) =>
    run(async () => {
      setStep({ at: "pin", ...choice });
      // If the device was unbound or a user is signed in, binding replaces the navigation stack.
      // The next screen must open after that.
      const newStack = binding && !isLoggedIn() ? undefined : waitForNewStack();
      // The wait for the new stack has to begin before this call, since the stack may be replaced
      // while the call is still running.
      const next = await bindChosenTerminal(choice, pin);
      // If the user has closed the PIN dialog meanwhile, it stays closed, and the error is shown
      // below the card.
      setStep((current) =>
        next.at === "pin" && current.at === "start" ? { at: "start", error: next.error } : next,
      );
      if (next.at !== "done") return;
      // `newStack` is undefined if the device was bound already and nobody was signed in. The
      // await then goes on at once.
      await newStack;
      openRoute("InstallProgress", { branch: next.binding.branchName });
    });

  return (
    <>
      <View style={setupPanelStyle}>
        <AppText accessibilityRole="header" weight="bold" size={18}>
          {t("inst_bind_title")}
        </AppText>
        <AppText size={15} color={colors.muted} style={styles.text}>
          {t("inst_bind_desc")}
        </AppText>
        {binding ? (
          <BoundTerminalNotice binding={binding} tookOver={step.at === "done" && step.tookOver} />
        ) : null}
        <AppButton
          size={binding ? "sm" : "md"}
          variant={binding ? "secondary" : "primary"}
          title={t(busy ? "inst_loading" : binding ? "inst_rebind_btn" : "inst_bind_btn")}
          disabled={busy}
          onPress={() => showNextStep(listBranches)}
          style={styles.button}
        />
      </View>
      {step.at === "start" && step.error ? (
        <ErrorRow text={t(step.error)} style={styles.error} />
      ) : null}
      {step.at === "branch" ? (
        <BranchSheet
          {...step}
          onChoose={(branch) => showNextStep(() => listTerminals(branch))}
          onClose={closeSheet}
        />
      ) : null}
      {step.at === "terminal" ? (
        <TerminalSheet
          {...step}
          onChoose={(terminal) => setStep({ at: "pin", branch: step.branch, terminal })}
          onClose={closeSheet}
        />
      ) : null}
      {step.at === "pin" ? (
        <TerminalPinDialog
          terminalCode={step.terminal.terminalCode}
          error={step.error}
          busy={busy}
          onType={() => setStep({ ...step, error: undefined })}
          onSubmit={(pin) => bind(step, pin)}
          onClose={closeSheet}
        />
      ) : null}
    </>
  );
}

const styles = StyleSheet.create({
  text: { marginTop: 6, lineHeight: 22 },
  button: { marginTop: 16 },
  error: { marginTop: 12 },
});
