/*
 * Shows a card for each menu group, on which the user picks the printer station for its dishes.
 * The routes and the function that changes them come from useMenuPrintRoutes, and the cards keep
 * no state. A choice goes up from the chips through the card to the screen, which adds the id of
 * the route. The changed route then comes back down as a prop and marks the chosen chip.
 */
import { StyleSheet, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import type { TextKey } from "../../base/i18n/lookup";
import { getTerminal } from "../../session/binding";
import {
  type MenuPrintRoute,
  PRINTER_KINDS,
  type PrinterKind,
} from "../../shop/printing/menuRoutes";
import { AppText } from "../../ui/AppText";
import { ChoiceChips } from "../../ui/ChoiceChips";
import { Utensils } from "../../ui/icons";
import { Panel } from "../../ui/Panel";
import { Screen } from "../../ui/Screen";
import { ScrollView } from "../../ui/scrolling";
import { colors, radius, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { goBack } from "../navigation";
import { useMenuPrintRoutes } from "./useMenuPrintRoutes";

/**
 * The Record type demands a text for each PrinterKind, so a new kind doesn't compile until it has
 * a label here.
 */
const LABELS: Readonly<Record<PrinterKind, TextKey>> = {
  kasir: "mprint.st_kasir",
  dapur: "mprint.st_dapur",
  checker: "mprint.st_checker",
  label: "mprint.st_label",
  none: "mprint.st_none",
};

/** Lets the user choose for each group of the menu which printer station prints its dishes. */
export function MenuPrintingScreen() {
  const { t } = useLang();
  const wide = useIsWide();
  const [routes, choose] = useMenuPrintRoutes();
  // A terminal without a branch still gets the whole list and can choose. It only sees an
  // additional hint in red above the other notes.
  const isUnbound = getTerminal().branchId === "";
  // Muted unless a color is given, which only the hint about the missing branch does.
  const renderNote = (text: string, color: string = colors.muted) => (
    <AppText size={13} color={color} style={styles.note}>
      {text}
    </AppText>
  );
  return (
    <Screen title={t("mprint.title")} sub={t("mprint.sub")} onBack={goBack}>
      <ScrollView contentContainerStyle={[styles.content, wide && styles.wide]}>
        <View style={styles.groups}>
          {routes.map((route) => (
            <View key={route.id} style={wide ? styles.half : styles.whole}>
              <GroupCard route={route} onChoose={(station) => choose(route.id, station)} />
            </View>
          ))}
        </View>
        <View style={styles.notes}>
          {isUnbound ? renderNote(t("terminal_unbound_hint"), colors.red) : null}
          {renderNote(t("mprint.saved"))}
          {renderNote(t("master.localOnlyNote"))}
        </View>
      </ScrollView>
    </Screen>
  );
}

type GroupCardProps = { route: MenuPrintRoute; onChoose: (station: PrinterKind) => void };

/**
 * The chosen station appears twice, in the line under the group's name and as the marked chip.
 * Both use the same value, so they can't differ.
 */
function GroupCard({ route, onChoose }: GroupCardProps) {
  const { t } = useLang();
  const { group, items } = route;
  // Comparing with the known kinds also narrows the type to PrinterKind. A route whose station
  // isn't among them is shown as "none" instead of looking up a label that doesn't exist.
  const station = PRINTER_KINDS.find((each) => each === route.station) ?? "none";
  return (
    <Panel style={styles.card}>
      <View style={styles.head}>
        <View style={styles.sign}>
          <Utensils size={24} color={colors.navy} />
        </View>
        <View style={styles.words}>
          <AppText accessibilityRole="header" weight="bold" size={17}>
            {group}
          </AppText>
          <AppText color={colors.muted}>
            {fillPlaceholders(t("mprint.groupMeta"), { n: items, s: t(LABELS[station]) })}
          </AppText>
        </View>
      </View>
      <View role="group" aria-label={group}>
        <ChoiceChips
          choices={PRINTER_KINDS}
          labelOf={(each) => t(LABELS[each])}
          chosen={station}
          onChoose={onChoose}
        />
      </View>
    </Panel>
  );
}

/**
 * On wide screens two cards share a row. In a width of 1000, two bases of 450 and the gap of 12
 * take 912, so a third card wraps, and each of the two grows by 44 to 494. The maximum of 49.5%
 * keeps a single last card at about that width, instead of letting it fill the row.
 */
const styles = StyleSheet.create({
  content: { gap: 12, padding: 12 },
  wide: { padding: 16 },
  groups: { flexDirection: "row", flexWrap: "wrap", gap: 12 },
  half: { flexGrow: 1, flexBasis: "45%", maxWidth: "49.5%" },
  whole: { width: "100%" },
  card: { flexGrow: 1 },
  head: { flexDirection: "row", alignItems: "center", gap: 12 },
  sign: {
    alignItems: "center",
    justifyContent: "center",
    width: 48,
    height: 48,
    borderRadius: radius.lg,
    backgroundColor: colors.paleBlue,
  },
  words: { flex: 1, gap: 2 },
  notes: { gap: 4 },
  note: { lineHeight: 18 },
});
