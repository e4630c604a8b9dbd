/*
 * Renders a link that arms itself on one tap and starts `freeEmptyTable` on the next. The armed
 * flag drives the colours and the text, and it is dropped as soon as the work starts. If the table
 * is freed, the caller's data is read again and `onFreed` is told; a refusal or an error stays
 * here as a row under the link.
 */
import { useState } from "react";
import { StyleSheet, TouchableOpacity } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { freeEmptyTable } from "../../shop/moves/tableActions";
import type { FloorTable } from "../../shop/orders/floor";
import { AppText } from "../../ui/AppText";
import { ErrorRow } from "../../ui/ErrorRow";
import { Ban } from "../../ui/icons";
import { colors } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useDoublePressFilter } from "../../ui/useDoublePressFilter";
import { useLang } from "../../ui/useLang";

type FreeTableButtonProps = { table: FloorTable; onFreed: () => void; readAgain: () => void };

/**
 * Frees a table by hand, unless it has an unpaid order. The button needs a second tap as
 * confirmation; a double tap isn't enough.
 */
export function FreeTableButton({ table, onFreed, readAgain }: FreeTableButtonProps) {
  const { t } = useLang();
  const ignoreDoublePress = useDoublePressFilter();
  const [, run] = useBusy();
  const [isArmed, setIsArmed] = useState(false);
  const [warning, setWarning] = useState("");

  // `isArmed` is the value of the render that was tapped, so the flip doesn't affect the check
  // after it. With false, the tap only arms; with true, it disarms and frees the table. A failed
  // try therefore needs two taps again.
  const press = () => {
    setWarning("");
    setIsArmed(!isArmed);
    if (isArmed) void run(freeTable);
  };
  const freeTable = async () => {
    try {
      // A falsy result means that the table wasn't freed. The caller isn't told then, and the
      // warning names the table.
      if (await freeEmptyTable(table, readAgain)) {
        readAgain();
        onFreed();
      } else setWarning(fillPlaceholders(t("tbl_warn_open_bill"), { no: table.no }));
    } catch {
      setWarning(t("shift_db_error"));
    }
  };
  return (
    <>
      <TouchableOpacity
        accessibilityRole="button"
        onPress={() => ignoreDoublePress(press)}
        style={[styles.link, isArmed && styles.armed]}
      >
        <Ban size={20} color={isArmed ? colors.white : colors.red} />
        <AppText weight="semibold" size={16} color={isArmed ? colors.white : colors.red}>
          {t(isArmed ? "tbl_confirm_again" : "tbl_cancel_table")}
        </AppText>
      </TouchableOpacity>
      {warning ? <ErrorRow text={warning} /> : null}
    </>
  );
}

const styles = StyleSheet.create({
  link: {
    flexDirection: "row",
    alignItems: "center",
    alignSelf: "flex-start",
    gap: 8,
    height: 44,
    paddingLeft: 4,
    paddingRight: 14,
    borderRadius: 12,
  },
  armed: { paddingLeft: 14, backgroundColor: colors.red },
});
