import { ScrollView, StyleSheet, View } from "react-native";
import { Clock, Printer, Utensils } from "../../ui/icons";
import { LinkPanel, RowLink } from "../../ui/RowLink";
import { ScreenHeader } from "../../ui/ScreenHeader";
import { colors, wideCenterSm } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { goBack, openRoute } from "../navigation";

/** Holds the place of the settings: it leads to those that have a screen of their own by now. */
export function SettingsScreen() {
  const { t } = useLang();
  return (
    <View style={styles.screen}>
      <ScreenHeader title={t("title_settings")} onBack={goBack} />
      <ScrollView contentContainerStyle={[styles.content, wideCenterSm]}>
        <LinkPanel>
          <RowLink
            icon={Printer}
            title={t("settings.printConn")}
            detail={t("settings.printConnSub")}
            onPress={() => openRoute("Printers")}
          />
          <RowLink
            icon={Utensils}
            title={t("settings.menuPrint")}
            detail={t("settings.menuPrintSub")}
            onPress={() => openRoute("MenuPrinting")}
          />
          <RowLink
            icon={Clock}
            title={t("settings.tableTimer")}
            detail={t("settings.tableTimerSub")}
            onPress={() => openRoute("TableTimer")}
          />
        </LinkPanel>
        <LinkPanel>
          <RowLink title={t("settings.sync")} onPress={() => openRoute("Sync")} />
          <RowLink title={t("settings.log")} onPress={() => openRoute("Log")} />
        </LinkPanel>
      </ScrollView>
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: colors.bg },
  content: { gap: 12, padding: 16 },
});
