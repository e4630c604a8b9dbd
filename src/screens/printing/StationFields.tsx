/*
 * Lays out the inputs for one station and keeps no values itself. Role, connection and paper go
 * straight up through `onChange`, while typed address text goes into a draft that the parent
 * holds. The inputs are built once and then placed in one of two orders, depending on the screen's
 * width.
 */
import { StyleSheet, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { ESC_COLS, ESC_COLS_WIDE, readCols } from "../../shop/printing/commands";
import type { PrinterStation } from "../../shop/printing/station";
import { SegmentedControl } from "../../ui/ChoiceChips";
import { AppInput } from "../../ui/Input";
import { SwitchRow } from "../../ui/SwitchRow";
import { useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { RoleAndConnectionPicker } from "./RoleAndConnectionPicker";
import type { AddressDraft } from "./usePrinterAddress";

type StationFieldsProps = {
  station: PrinterStation;
  address: AddressDraft;
  onChange: (fields: Partial<PrinterStation>) => void;
};

/** Edits a station's role, connection, address and paper. */
export function StationFields({ station, address, onChange }: StationFieldsProps) {
  const { t } = useLang();
  const wide = useIsWide();
  // Enter only ends the typing: `blurAndSubmit` takes the focus away, and the blur saves the
  // address.
  const field = (
    <View style={wide && styles.address}>
      <AppInput
        accessibilityLabel={t("printers.addrPh")}
        placeholder={t("printers.addrPh")}
        autoCapitalize="none"
        autoCorrect={false}
        value={address.text}
        onChangeText={address.type}
        onBlur={address.save}
        submitBehavior="blurAndSubmit"
        boxStyle={styles.field}
      />
    </View>
  );
  // The control works with texts, so the column counts are turned into strings and back.
  // `readCols` is applied both to the stored value and to the chosen one, so both follow the same
  // rule.
  const paper = (
    <>
      <View style={styles.columns}>
        <SegmentedControl
          choices={[ESC_COLS, ESC_COLS_WIDE].map(String)}
          labelOf={(cols) => fillPlaceholders(t("printers.cols"), { n: cols })}
          chosen={String(readCols(station.cpl))}
          onChoose={(cols) => onChange({ cpl: readCols(Number(cols)) })}
        />
      </View>
      <SwitchRow
        label={t("printers.autocut")}
        on={station.autocut}
        onPress={() => onChange({ autocut: !station.autocut })}
        style={wide ? styles.cut : styles.grows}
      />
    </>
  );
  const choices = (
    <RoleAndConnectionPicker role={station.role} conn={station.conn} onChoose={onChange} />
  );
  // On a wide screen the address shares a wrapping row with the paper settings. On a narrow one it
  // stands first, and the switch takes the width that the column choice leaves.
  return wide ? (
    <>
      {choices}
      <View style={[styles.row, styles.wraps]}>
        {field}
        {paper}
      </View>
    </>
  ) : (
    <>
      {field}
      {choices}
      <View style={styles.row}>{paper}</View>
    </>
  );
}

/**
 * The wide row needs 216 + 152 + 236 and two gaps of 8, so 620. On less width the switch wraps,
 * and its automatic margin keeps it at the right.
 */
const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "center", gap: 8 },
  wraps: { flexWrap: "wrap" },
  grows: { flex: 1 },
  // Wide enough for an IP address with its port.
  address: { flex: 1, minWidth: 216 },
  field: { height: 48 },
  columns: { width: 152 },
  cut: { width: 236, marginLeft: "auto", paddingLeft: 8 },
});
