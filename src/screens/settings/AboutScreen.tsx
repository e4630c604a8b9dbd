/*
 * Shows a logo panel, a list of facts about this device and some translated text. The facts are
 * worked out on each render from the terminal binding, the server setting and the loaded printer
 * names, then drawn as rows of label and value. Nothing can be changed here, and each fact has a
 * fallback for when its source is empty.
 */
import { StyleSheet, View } from "react-native";
import { platformName } from "../../platform/platformName";
import { getTerminal } from "../../session/binding";
import { getServerEnv } from "../../session/server";
import { loadPrinterNames } from "../../shop/printing/printerNames";
import { AppText } from "../../ui/AppText";
import { BrandLogo } from "../../ui/BrandLogo";
import { Panel } from "../../ui/Panel";
import { Screen } from "../../ui/Screen";
import { ScrollView } from "../../ui/scrolling";
import { colors, useIsWide, wideCenterLg } from "../../ui/theme";
import { useFreshData } from "../../ui/useFreshData";
import { useLang } from "../../ui/useLang";
import { goBack } from "../navigation";

/**
 * Used both in the logo panel and in the package row, and not translated.
 */
const APP_NAME = "Tamboru Order";

/** Shows the app's version, and which branch, terminal, server and printers this device uses. */
export function AboutScreen() {
  const { t } = useLang();
  const size = useIsWide() ? 17 : 15;
  // `printers` can be undefined, for which the row below shows "-".
  const { data: printers } = useFreshData(loadPrinterNames);
  const { terminalCode, branchId, branchName } = getTerminal();
  // With the name Kemang and the id B001 this gives "Kemang - B001". Without a name it is the id
  // alone, and if that is empty too, the row says that the terminal is not bound.
  const branch = branchName ? `${branchName} - ${branchId}` : branchId;
  // Pairs of label and value, in the order shown. The label is also the React key, so two facts
  // must not have the same label in any language. The fallbacks use `||` rather than `??` because
  // an empty string, such as the one from joining an empty list of printers, must be replaced too.
  const facts = [
    [t("about.package"), `${APP_NAME} (${platformName})`],
    [t("about.branch"), branch || t("terminal_unbound_title")],
    [t("about.terminal"), terminalCode || "-"],
    [t("about.env"), getServerEnv() || t("about.envVal")],
    [t("about.printer"), printers?.join(" · ") || "-"],
  ] as const;

  return (
    <Screen title={t("settings.about")} onBack={goBack}>
      <ScrollView contentContainerStyle={[styles.content, wideCenterLg]}>
        <Panel style={styles.hero}>
          <BrandLogo width={88} />
          <AppText weight="bold" size={26}>
            {APP_NAME}
          </AppText>
          <AppText weight="semibold" size={size}>
            {t("about.version")}
          </AppText>
          <AppText size={size} color={colors.muted} style={styles.centred}>
            {t("about.heroSub")}
          </AppText>
        </Panel>
        <Panel>
          {facts.map(([label, value]) => (
            <View key={label} style={styles.fact}>
              <AppText size={size} color={colors.muted}>
                {label}
              </AppText>
              <AppText weight="semibold" size={size} style={styles.value}>
                {value}
              </AppText>
            </View>
          ))}
        </Panel>
        <Panel title={t("about.title")}>
          <AppText size={size} style={styles.body}>
            {t("about.body")}
          </AppText>
        </Panel>
        <AppText size={13} color={colors.muted} style={styles.centred}>
          {t("about.foot")}
        </AppText>
      </ScrollView>
    </Screen>
  );
}

const styles = StyleSheet.create({
  content: { gap: 12, padding: 16 },
  hero: { alignItems: "center", gap: 6, paddingVertical: 24 },
  centred: { textAlign: "center" },
  fact: { flexDirection: "row", justifyContent: "space-between", gap: 16 },
  value: { flex: 1, textAlign: "right" },
  body: { lineHeight: 24 },
});
