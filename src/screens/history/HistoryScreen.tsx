import { useCallback, useState } from "react";
import { StyleSheet, View } from "react-native";
import {
  filterHistory,
  findSameSale,
  type HistoryFilter,
  isFiltered,
  NO_FILTER,
  turnoverOf,
} from "../../shop/history/historyList";
import type { HistoryTxn } from "../../shop/history/historyTxn";
import { ConnectionBadge } from "../../ui/ConnectionBadge";
import { EmptyState } from "../../ui/EmptyState";
import { ReceiptText } from "../../ui/icons";
import { NoticeBand } from "../../ui/NoticeBand";
import { SideColumn } from "../../ui/SideColumn";
import { useHasSideColumn, useIsWide } from "../../ui/theme";
import { useConnectivity } from "../../ui/useConnectivity";
import { useLang } from "../../ui/useLang";
import { ScreenWithDrawerMenu } from "../home/ScreenWithDrawerMenu";
import { HistoryFilters } from "./HistoryFilters";
import { SaleDetail } from "./SaleDetail";
import { SaleList } from "./SaleList";
import { TurnoverCard } from "./TurnoverCard";
import { useHistoryList } from "./useHistoryList";
import { useSaleActions } from "./useSaleActions";

type OpenedSale = { sale: HistoryTxn | null; isChosen: boolean };

const NO_SALE: OpenedSale = { sale: null, isChosen: false };

/**
 * Lists the latest sales of all tills. Shows the chosen one with its actions, for example to void
 * it.
 */
export function HistoryScreen() {
  const { t } = useLang();
  const wide = useIsWide();
  const hasSideColumn = useHasSideColumn();
  const connectivity = useConnectivity();
  const { sales, hasFailed, readAgain } = useHistoryList(connectivity.online);
  const { actionsFor, dialogs } = useSaleActions(readAgain);
  const [filter, setFilter] = useState<HistoryFilter>(NO_FILTER);
  const [{ sale, isChosen }, setOpened] = useState(NO_SALE);

  // Forgets that the sale was tapped while it is shown in the side column. Otherwise the sale would
  // open in a sheet when the tablet is rotated to portrait, and the sheet would cover an open
  // dialog.
  if (hasSideColumn && isChosen) setOpened((before) => ({ ...before, isChosen: false }));
  const shown = sales && filterHistory(sales, filter);
  const opened = sales && sale ? findSameSale(sales, sale) : undefined;
  // The side column first shows the sale at the top of the list. It keeps showing that sale when
  // newer ones arrive.
  const first = shown?.[0];
  if (hasSideColumn && !opened && first) setOpened({ sale: first, isChosen: false });
  const selected = hasSideColumn || isChosen ? opened : undefined;
  const changeFilter = (next: HistoryFilter) => {
    setFilter(next);
    if (opened && filterHistory([opened], next).length === 0) setOpened(NO_SALE);
  };
  const select = useCallback(
    (chosen: HistoryTxn) => setOpened({ sale: chosen, isChosen: true }),
    [],
  );
  const day = filter.date ?? t("c_all");
  const sub = shown
    ? `${t("hist_sales_on")} : ${day} - ${shown.length} ${t("hist_trx")}`
    : t("cx_loading");

  return (
    <ScreenWithDrawerMenu
      title={t("hist_title")}
      sub={sub}
      right={wide ? <ConnectionBadge connectivity={connectivity} /> : null}
    >
      <View style={styles.columns}>
        <View style={styles.left}>
          <View style={[styles.filters, wide && styles.wideFilters]}>
            <HistoryFilters sales={sales ?? []} filter={filter} onChange={changeFilter} />
          </View>
          <SaleList
            sales={shown}
            filter={filter}
            selectedId={selected?.id}
            onSelect={select}
            onClear={isFiltered(filter) ? () => changeFilter(NO_FILTER) : undefined}
            header={
              <TurnoverCard
                turnover={shown && turnoverOf(shown)}
                day={day}
                connectivity={connectivity}
              />
            }
          />
          {hasFailed ? <NoticeBand isFlat tone="red" text={t("shift_db_error")} /> : null}
        </View>
        {selected ? (
          <SaleDetail
            {...actionsFor(selected)}
            isOffline={connectivity.online === false}
            onClose={() => setOpened(NO_SALE)}
          />
        ) : hasSideColumn ? (
          <SideColumn>
            {shown ? <EmptyState icon={ReceiptText} title={t("hist_pick_hint")} /> : null}
          </SideColumn>
        ) : null}
      </View>
      {dialogs}
    </ScreenWithDrawerMenu>
  );
}

const styles = StyleSheet.create({
  columns: { flex: 1, flexDirection: "row" },
  left: { flex: 1 },
  filters: { padding: 12, paddingVertical: 8 },
  wideFilters: { paddingHorizontal: 16 },
});
