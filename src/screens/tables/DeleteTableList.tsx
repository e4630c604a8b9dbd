import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { deleteEmptyTable } from "../../shop/moves/tableActions";
import type { FloorTable } from "../../shop/orders/floor";
import { AppText } from "../../ui/AppText";
import { ErrorRow } from "../../ui/ErrorRow";
import { joinTexts } from "../../ui/joinTexts";
import { TextLink } from "../../ui/TextLink";
import { colors, radius } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useDoublePressFilter } from "../../ui/useDoublePressFilter";
import { useLang } from "../../ui/useLang";
import { seatsText, sectionName, TABLE_STATE_LOOKS } from "./tableTexts";
import type { FloorMap } from "./useFloorMap";

/**
 * Lists all tables, each with a button that deletes the table if it is free. The button needs a
 * second tap as confirmation.
 */
export function DeleteTableList({ floor: { tables, readAgain } }: { floor: FloorMap }) {
  const { t } = useLang();
  const [, run] = useBusy();
  const ignoreDoublePress = useDoublePressFilter();
  const [armedId, setArmedId] = useState("");
  const [warning, setWarning] = useState({ id: "", text: "" });

  const remove = async (table: FloorTable) => {
    const { id, no, state } = table;
    const warn = (text: string) => setWarning({ id, text });
    if (state !== "kosong")
      return warn(fillPlaceholders(t("tbl_warn_not_empty"), { no, st: state }));
    try {
      const isRemoved = await deleteEmptyTable(table);
      if (!isRemoved) warn(fillPlaceholders(t("tbl_warn_open_bill_del"), { no }));
      readAgain();
    } catch {
      warn(t("tbl_del_fail"));
    }
  };
  const press = (table: FloorTable) => {
    setWarning({ id: "", text: "" });
    setArmedId(armedId === table.id ? "" : table.id);
    if (armedId === table.id) void run(() => remove(table));
  };
  return (
    <View>
      <AppText size={13} color={colors.muted} style={styles.hint}>
        {t("tbl_del_hint")}
      </AppText>
      {tables?.map((table) => {
        const { id, no, state, section, seats } = table;
        const isArmed = armedId === id;
        const details = [
          t(TABLE_STATE_LOOKS[state].key),
          section && sectionName(section, t),
          seatsText(seats, t),
        ];
        return (
          <View key={id} style={styles.line}>
            <View style={styles.row}>
              <View style={styles.words}>
                <AppText weight="semibold" size={16}>
                  {fillPlaceholders(t("tbl_table_no"), { no })}
                </AppText>
                <AppText size={13} color={colors.muted}>
                  {joinTexts(details, " • ")}
                </AppText>
              </View>
              <TextLink
                title={t(isArmed ? "tbl_del_confirm" : "delete")}
                color={isArmed ? colors.white : colors.red}
                onPress={() => ignoreDoublePress(() => press(table))}
                style={[styles.link, isArmed && styles.armed]}
              />
            </View>
            {warning.id === id ? <ErrorRow text={warning.text} style={styles.warning} /> : null}
          </View>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  hint: { marginTop: 8, marginBottom: 8, paddingHorizontal: 4, lineHeight: 18 },
  line: { borderTopWidth: 1, borderColor: colors.line },
  row: { flexDirection: "row", alignItems: "center", gap: 12, minHeight: 56, paddingLeft: 4 },
  words: { flex: 1 },
  link: { paddingHorizontal: 14, borderRadius: radius.lg },
  armed: { backgroundColor: colors.red },
  warning: { marginBottom: 8 },
});
