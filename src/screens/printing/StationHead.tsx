/*
 * Shows the top of a station's card and changes nothing. It reads only the `station` prop, so an
 * address that is still being typed doesn't appear here before it is saved. The tags take their
 * tones from the role and from the `connected` mark.
 */
import { StyleSheet, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { type PrinterStation, roleLabel, type StationRole } from "../../shop/printing/station";
import { AppText } from "../../ui/AppText";
import { Check, Unplug } from "../../ui/icons";
import { joinTexts } from "../../ui/joinTexts";
import { StateTag } from "../../ui/StateTag";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

/**
 * `satisfies` makes the type check fail if a `StationRole` has no tone here, and `as const` keeps
 * the exact tone names instead of widening them to string. The lookup below still falls back to
 * "ok", for a role that is outside this table at run time.
 */
const TONES = {
  Kasir: "navy",
  Dapur: "orange",
  Checker: "info",
  Label: "ok",
} as const satisfies Record<StationRole, string>;

/** A station's name, role, address and terminal, and whether its printer is marked as connected. */
export function StationHead({ station }: { station: PrinterStation }) {
  const { t } = useLang();
  // `connected` is a stored mark, set by a sent test or by the card's connect button. Nothing here
  // asks the printer itself.
  const { name, role, conn, address, connected, isDefault, terminalCode, branchId } = station;
  return (
    <View style={styles.head}>
      <View style={styles.words}>
        <View style={styles.title}>
          <AppText accessibilityRole="header" weight="bold" size={17} style={styles.name}>
            {joinTexts([name, isDefault && t("printers.main")], " - ")}
          </AppText>
          <StateTag tone={TONES[role] ?? "ok"} text={roleLabel(role)} />
        </View>
        <AppText size={13} color={colors.muted}>
          {joinTexts([conn, address], " - ")}
        </AppText>
        <AppText size={13} color={colors.muted}>
          {terminalCode
            ? fillPlaceholders(t("printers_term_is"), { t: joinTexts([terminalCode, branchId]) })
            : t("printers_unbound")}
        </AppText>
      </View>
      {connected ? (
        <StateTag tone="ok" icon={Check} text={t("printers.connected")} />
      ) : (
        <StateTag tone="part" icon={Unplug} text={t("printers.disconnected")} />
      )}
    </View>
  );
}

/**
 * `words` gets the width that the connection tag leaves, and the role tag wraps below a long name.
 */
const styles = StyleSheet.create({
  head: { flexDirection: "row", alignItems: "flex-start", gap: 8 },
  words: { flex: 1, gap: 1 },
  title: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", gap: 8 },
  name: { lineHeight: 24 },
});
