import { useState } from "react";
import { StyleSheet } from "react-native";
import { askForConfirmation } from "../../base/alerts";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { mergeTables } from "../../shop/moves/tableActions";
import type { FloorTable } from "../../shop/orders/floor";
import { AppText } from "../../ui/AppText";
import { ErrorRow } from "../../ui/ErrorRow";
import { joinTexts } from "../../ui/joinTexts";
import { LinkPanel, LinkRow } from "../../ui/LinkRow";
import { SheetPage } from "../../ui/Sheet";
import { colors, rp } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import type { TablePageProps } from "./tablePages";
import { seatsText, TABLE_STATE_LOOKS } from "./tableTexts";

/**
 * Whether the table can be merged with another one: it is occupied, isn't merged yet, and this
 * device has stored an unpaid order of it. An order that only another device has would be left out
 * of the merge.
 */
export const canMergeTable = ({ state, orders }: FloorTable) =>
  state === "terisi" && orders.length > 0;

/**
 * Lets the cashier choose another table to merge with this one. The dishes of this table are added
 * to the other table's bill. `mergeTables` says which orders stay separate.
 */
export function MergeTablesPage({ table, floor, onPage, onClose }: TablePageProps) {
  const { t } = useLang();
  const [, run] = useBusy();
  const [hasFailed, setHasFailed] = useState(false);
  const targets = floor.tables?.filter((each) => each.id !== table.id && canMergeTable(each));

  const merge = async (target: TablePageProps["table"]) => {
    setHasFailed(false);
    const question = fillPlaceholders(t("tbl_merge_ask"), { from: table.no, to: target.no });
    if (!(await askForConfirmation(t("tbl_merge"), question, t("tbl_merge")))) return;
    try {
      await mergeTables(table, target);
    } catch {
      return setHasFailed(true);
    }
    const { guests } = floor;
    floor.nameGuests({
      [target.id]: joinTexts([`${target.no}+${table.no}`, guests[target.id]]),
      [table.id]: `${table.no}+${target.no}`,
    });
    onClose();
  };
  return (
    <SheetPage
      title={fillPlaceholders(t("tbl_merge_with"), { no: table.no })}
      leaveTitle={t("c_back")}
      onLeave={() => onPage("table")}
    >
      <AppText size={15} color={colors.muted} style={styles.words}>
        {t(targets?.length ? "tbl_move_hint_filled" : "tbl_no_filled")}
      </AppText>
      {hasFailed ? <ErrorRow text={t("shift_db_error")} /> : null}
      {targets?.length ? (
        <LinkPanel>
          {targets.map((target) => (
            <LinkRow
              key={target.id}
              title={fillPlaceholders(t("tbl_table_no"), { no: target.no })}
              detail={joinTexts(
                [t(TABLE_STATE_LOOKS.terisi.key), seatsText(target.seats, t)],
                " • ",
              )}
              value={target.total > 0 ? rp(target.total) : undefined}
              onPress={() => void run(() => merge(target))}
            />
          ))}
        </LinkPanel>
      ) : null}
    </SheetPage>
  );
}

const styles = StyleSheet.create({ words: { paddingHorizontal: 4, lineHeight: 21 } });
