import { StyleSheet } from "react-native";
import { logAndReturn } from "../../base/failures";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import type { FloorTable } from "../../shop/orders/floor";
import { ordersAt } from "../../shop/orders/tableOrders";
import { hasSeatedGuests } from "../../shop/tables/tableStates";
import { toggleHold } from "../../shop/tables/tablesOnHold";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Foot } from "../../ui/Foot";
import { ArrowLeftRight, CalendarPlus, Combine, ListChecks, Pause, Play } from "../../ui/icons";
import { joinTexts } from "../../ui/joinTexts";
import { NoticeBand } from "../../ui/NoticeBand";
import { SheetPage } from "../../ui/Sheet";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { openRoute } from "../navigation";
import { ActionGrid } from "./ActionGrid";
import { FreeTableButton } from "./FreeTableButton";
import { canMergeTable } from "./MergeTablesPage";
import { openTableOrder } from "./openTableOrder";
import type { TablePageProps } from "./tablePages";
import { formatMinutes, seatsText, sectionName, TABLE_STATE_LOOKS } from "./tableTexts";

/**
 * The first page of a table's sheet: its state and its actions. The actions that are used most are
 * at the bottom, near the thumb.
 */
export function TableActionsPage({ table, floor, onPage, onClose }: TablePageProps) {
  const { t } = useLang();
  const [, run] = useBusy();
  const { id, no, number, state, section, seats, seatedMin, orders } = table;
  const total = orders.reduce((sum, order) => sum + order.total, 0);
  const isFree = state === "kosong";
  const isHeld = floor.held.has(id);
  const note = findNote(table);

  const closeThen = (open: () => void) => () => {
    onClose();
    open();
  };
  const hold = () =>
    run(() =>
      toggleHold(table).catch(logAndReturn("put a table on hold")).finally(floor.readAgain),
    );
  const details = [
    section && sectionName(section, t),
    seatsText(seats, t),
    floor.guests[id],
    seatedMin !== null && formatMinutes(seatedMin, t),
    isHeld && t("tbl_hold"),
  ];
  return (
    <SheetPage
      title={fillPlaceholders(t("tbl_table_no"), { no })}
      onLeave={onClose}
      foot={
        <Foot label={t("total")} amount={total > 0 ? total : undefined}>
          <AppButton
            size="xl"
            title={`${t(isFree ? "tbl_create_order" : "tbl_open_order")} ›`}
            onPress={closeThen(() => openTableOrder(number))}
          />
        </Foot>
      }
    >
      <AppText size={16} style={styles.line}>
        <AppText weight="bold" size={16}>
          {t(TABLE_STATE_LOOKS[state].key)}
        </AppText>
        {` • ${joinTexts(details, " • ")}`}
      </AppText>
      {isFree ? null : (
        <FreeTableButton table={table} onFreed={onClose} readAgain={floor.readAgain} />
      )}
      {floor.isTooSmall ? <NoticeBand text={t("tbl_table_conflict")} /> : null}
      {note ? <NoticeBand text={fillPlaceholders(t(note), { n: orders.length, no })} /> : null}
      <ActionGrid
        rows={[
          [
            !isFree && {
              icon: isHeld ? Play : Pause,
              title: t(isHeld ? "tbl_resume_order" : "tbl_hold_order"),
              onPress: hold,
            },
            { icon: CalendarPlus, title: t("tbl_book"), onPress: () => onPage("booking") },
          ],
          [
            canMergeTable(table) && {
              icon: Combine,
              title: t("tbl_merge"),
              onPress: () => onPage("merge"),
            },
            !isFree && {
              icon: ListChecks,
              title: t("tbl_move_items"),
              onPress: closeThen(() => openRoute("MoveItems", { from: number })),
            },
          ],
          [
            !isFree && {
              icon: ArrowLeftRight,
              title: t("tbl_move"),
              onPress: closeThen(() => openRoute("MoveTable", { from: number })),
            },
          ],
        ]}
      />
    </SheetPage>
  );
}

/**
 * Returns the key of the notice about the table's orders, for example that there are several; null
 * if no notice is needed.
 */
function findNote({ number, state, orders }: FloorTable) {
  if (orders.every(({ isOwn }) => !isOwn)) return hasSeatedGuests(state) ? "tbl_no_order" : null;
  if (orders.length === 1) return null;
  const ownCount = ordersAt(orders, number).filter(({ bill }) => bill).length;
  return ownCount > 0 && ownCount < orders.length ? "tbl_merged_orders" : "tbl_many_orders";
}

const styles = StyleSheet.create({ line: { paddingHorizontal: 4, lineHeight: 22 } });
