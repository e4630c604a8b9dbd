import { useIsFocused } from "@react-navigation/native";
import { useEffect, useState } from "react";
import { ActivityIndicator, StyleSheet, View } from "react-native";
import { hasMerchantOwner } from "../../staff/access/accessRules";
import { AppText } from "../../ui/AppText";
import { colors, useIsWide } from "../../ui/theme";
import { useFreshData } from "../../ui/useFreshData";
import { useLang } from "../../ui/useLang";
import { openRoute, useRouteParams } from "../navigation";
import { setupPanelStyle } from "../terminal/setupPanelStyle";
import { TillArt } from "./art/TillArt";
import { ProgressBar } from "./ProgressBar";
import { SetupPage } from "./SetupPage";
import { SetupTitle } from "./SetupTitle";

const STEPS = ["g_inst_step1", "g_inst_step2", "g_inst_step3"] as const;
const STEP_MS = 900;
const PAUSE_AT_END_MS = 600;

/**
 * Shows the steps of setting up a new terminal for about a second each, without measuring any
 * progress. Then it opens the screen for the first PIN of the built-in owner. If the merchant's own
 * owner is already known, it opens the sign-in instead.
 */
export function InstallProgressScreen() {
  const { t } = useLang();
  const wide = useIsWide();
  const { branch } = useRouteParams<"InstallProgress">();
  const [doneCount, setDoneCount] = useState(0);
  // If the user comes back to this screen, it opens the next one again, because it has no button
  // for that.
  const isShown = useIsFocused();
  const { data: hasOwner, readAgain } = useFreshData(hasMerchantOwner);

  useEffect(() => {
    if (!isShown) return;
    const openNextScreen = () =>
      hasOwner ? openRoute("Login") : openRoute("CreatePin", { branch });
    const finishStep = () => {
      setDoneCount(doneCount + 1);
      // A pull may have stored the merchant's staff meanwhile.
      readAgain();
    };
    const timer =
      doneCount < STEPS.length
        ? setTimeout(finishStep, STEP_MS)
        : setTimeout(openNextScreen, PAUSE_AT_END_MS);
    return () => clearTimeout(timer);
  }, [doneCount, isShown, branch, hasOwner, readAgain]);

  const percent = Math.round((doneCount / STEPS.length) * 100);
  return (
    <SetupPage isCentred title={t("g_inst_title")}>
      <TillArt height={wide ? 230 : 190} />
      <SetupTitle lead={`${branch} · ${t("g_inst_dont_close")}`} />
      <View style={[setupPanelStyle, styles.steps]}>
        {STEPS.map((step, index) => (
          <View key={step} style={styles.step}>
            <StepMark progress={doneCount - index} />
            <AppText
              weight={index <= doneCount ? "semibold" : "regular"}
              size={wide ? 16 : 15}
              color={index <= doneCount ? colors.text : colors.muted}
              style={styles.text}
            >
              {t(step)}
            </AppText>
          </View>
        ))}
      </View>
      <ProgressBar label={t("g_inst_title")} percent={percent} />
      <AppText weight="bold" size={15} color={colors.navy} style={styles.percent}>
        {`${percent}%`}
      </AppText>
    </SetupPage>
  );
}

/** `progress`: above 0 if the step is done, 0 while it runs, below 0 if it hasn't begun. */
function StepMark({ progress }: { progress: number }) {
  return (
    <View style={styles.mark}>
      {progress === 0 ? (
        <ActivityIndicator size="small" color={colors.orange} />
      ) : (
        <AppText weight="bold" size={18} color={progress > 0 ? colors.green : colors.faint}>
          {progress > 0 ? "✓" : "○"}
        </AppText>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  steps: { gap: 18 },
  step: { flexDirection: "row", alignItems: "center", gap: 12 },
  mark: { width: 24, height: 24, alignItems: "center", justifyContent: "center" },
  text: { flex: 1, lineHeight: 22 },
  percent: { marginTop: 10, textAlign: "center" },
});
