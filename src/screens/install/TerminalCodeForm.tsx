/*
 * Takes a terminal code from a scan, the sample button or the keyboard, and claims the terminal
 * with it. The code and the last error are local state: an edit goes through `change`, and a
 * submit goes through `claim`. A successful claim opens the next screen, while a failed one shows
 * its problem under the field and leaves the code there to be corrected.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { type ClaimError, claimTerminal } from "../../staff/terminal/claimTerminal";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { AppInput } from "../../ui/Input";
import { colors, radius } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { useRequestSignal } from "../../ui/useRequestSignal";
import { openRoute } from "../navigation";

/**
 * The button in the frame puts this into the field through `change`, just like typed text. Nothing
 * is claimed until the user submits.
 */
const SAMPLE_CODE = "ZOVIZ01";

/**
 * The older way to set up a device: claims a terminal by its code, which is scanned or typed. Then
 * opens the screen on which the device can be bound to a terminal. `scannedCode`: empty if none was
 * scanned.
 */
export function TerminalCodeForm({ scannedCode }: { scannedCode: string }) {
  const { t } = useLang();
  const [busy, run] = useBusy();
  const nextSignal = useRequestSignal();
  // `scannedCode` is only the initial value. If the prop changes while the form stays mounted, the
  // field keeps what it has.
  const [code, setCode] = useState(scannedCode);
  const [error, setError] = useState<ClaimError | null>(null);

  // An error belongs to the code that was submitted, so it goes away as soon as the code is
  // changed.
  const change = (text: string) => {
    setCode(text);
    setError(null);
  };
  const claim = () =>
    run(async () => {
      setError(null);
      // Taken before the wait, so that it can tell afterwards whether this attempt still matters.
      // It isn't passed to `claimTerminal`, so an abort doesn't stop the claim itself: only its
      // result is ignored here.
      const signal = nextSignal();
      const problem = await claimTerminal(code);
      // The user has left this screen, so the next one isn't opened.
      if (signal.aborted) return;
      if (problem) setError(problem);
      else openRoute("SelectBranch");
    });

  return (
    <>
      <View style={styles.frame}>
        <AppText aria-hidden size={44} color={colors.navy} style={styles.glyph}>
          ▣
        </AppText>
        <AppText color={colors.muted}>{t("inst_scan_frame")}</AppText>
        <AppButton
          size="sm"
          variant="secondary"
          fullWidth={false}
          title={t("inst_sim_scan")}
          onPress={() => change(SAMPLE_CODE)}
          style={styles.sample}
        />
      </View>
      <AppInput
        label={t("inst_code_label")}
        placeholder={t("inst_code_ph")}
        value={code}
        onChangeText={change}
        autoCapitalize="characters"
        autoCorrect={false}
        autoComplete="off"
        returnKeyType="go"
        onSubmitEditing={claim}
        error={error ? t(error) : undefined}
      />
      <AppButton
        size="md"
        title={busy ? t("inst_claim_checking") : `${t("inst_claim_btn")} ›`}
        disabled={busy}
        onPress={claim}
        style={styles.claim}
      />
    </>
  );
}

const styles = StyleSheet.create({
  frame: {
    alignItems: "center",
    marginTop: 12,
    marginBottom: 20,
    padding: 20,
    borderRadius: radius.xl,
    borderWidth: 2,
    borderStyle: "dashed",
    borderColor: colors.navyTint,
    backgroundColor: colors.card,
  },
  glyph: { lineHeight: 52 },
  sample: { marginTop: 12 },
  claim: { marginTop: 16 },
});
