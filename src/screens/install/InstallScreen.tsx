import { StyleSheet } from "react-native";
import { fetchPosVersion } from "../../backend/api/olderRoutes";
import { WEB_URLS } from "../../session/environments";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { colors, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { useRequest } from "../../ui/useRequest";
import { canGoBack, goBack, openRoute, useRouteParams } from "../navigation";
import { ShopArt } from "./art/ShopArt";
import { BindTerminalCard } from "./BindTerminalCard";
import { NumberedSteps } from "./NumberedSteps";
import { SetupPage } from "./SetupPage";
import { SetupTitle } from "./SetupTitle";
import { TerminalCodeForm } from "./TerminalCodeForm";
import { TerminalCodeHelp } from "./TerminalCodeHelp";

/**
 * Sets up this device as a terminal: binds it with the terminal's PIN or, as in older versions,
 * claims the terminal by its code.
 */
export function InstallScreen() {
  const { t } = useLang();
  const wide = useIsWide();
  const code = useRouteParams<"Install">()?.code ?? "";
  return (
    <SetupPage title={t("inst_title")} onBack={canGoBack() ? goBack : undefined}>
      <ShopArt height={wide ? 230 : 120} />
      <SetupTitle lead={t("inst_desc")} />
      <VersionLine />
      <BindTerminalCard />
      <NumberedSteps steps={[t("inst_step1"), t("inst_step2"), t("inst_step3")]} />
      <AppText accessibilityRole="header" weight="bold" size={18} style={styles.older}>
        {t("inst_legacy_title")}
      </AppText>
      {/* The key makes the form start again with each newly scanned code. */}
      <TerminalCodeForm key={code} scannedCode={code} />
      <AppButton
        size="md"
        variant="secondary"
        title={`${t("inst_web_btn")} ›`}
        onPress={() => openRoute("WebView", { url: WEB_URLS.register, title: t("inst_web_title") })}
        style={styles.web}
      />
      <TerminalCodeHelp />
    </SetupPage>
  );
}

/**
 * Shows the latest and the oldest app version that the backend supports. The line is empty, but
 * keeps its height, while they aren't known.
 */
function VersionLine() {
  const [version] = useRequest(fetchPosVersion);
  const isKnown = version && !version.fromDummy && version.latestVersion !== 0;
  return (
    <AppText weight="medium" size={13} color={colors.muted} style={styles.version}>
      {isKnown ? `POS v${version.latestVersion} / min v${version.minVersion}` : ""}
    </AppText>
  );
}

const styles = StyleSheet.create({
  version: { height: 18, marginTop: 8, lineHeight: 18, textAlign: "center" },
  older: { marginTop: 28 },
  web: { marginTop: 12 },
});
