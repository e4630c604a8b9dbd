import { useState } from "react";
import { StyleSheet, View } from "react-native";
import {
  filterHistory,
  type HistoryFilter,
  isFiltered,
  NO_FILTER,
  turnoverOf,
} from "../../shop/history/historyList";
import { ConnectionBadge } from "../../ui/ConnectionBadge";
import { EmptyState } from "../../ui/EmptyState";
import { ReceiptText } from "../../ui/icons";
import { NoticeBand } from "../../ui/NoticeBand";
import { Paper } from "../../ui/Paper";
import { useIsWide } from "../../ui/theme";
import { useConnectivity } from "../../ui/useConnectivity";
import { useLang } from "../../ui/useLang";
import { MainScreen } from "../home/MainScreen";
import { HistoryFilters } from "./HistoryFilters";
import { SaleDetail } from "./SaleDetail";
import { SaleList } from "./SaleList";
import { TurnoverCard } from "./TurnoverCard";
import { useHistoryList } from "./useHistoryList";
import { useSaleActions } from "./useSaleActions";

/** What was sold, the newest first: to be found, printed again or taken back. */
export function HistoryScreen() {
  const { t } = useLang();
  const wide = useIsWide();
  const connectivity = useConnectivity();
  const { sales, hasFailed, readAgain } = useHistoryList(connectivity.online);
  const { actionsFor, dialogs } = useSaleActions(readAgain);
  const [filter, setFilter] = useState<HistoryFilter>(NO_FILTER);
  const [selectedId, setSelectedId] = useState("");

  const shown = sales && filterHistory(sales, filter);
  const selected = shown?.find(({ id }) => id === selectedId) ?? (wide ? shown?.[0] : undefined);
  const day = filter.date ?? t("c_all");
  const sub = shown
    ? `${t("hist_sales_on")} : ${day} - ${shown.length} ${t("hist_trx")}`
    : t("cx_loading");

  return (
    <MainScreen
      title={t("hist_title")}
      sub={sub}
      right={wide ? <ConnectionBadge connectivity={connectivity} /> : null}
    >
      <View style={styles.columns}>
        <View style={styles.left}>
          <View style={[styles.filters, wide && styles.wideFilters]}>
            <HistoryFilters sales={sales ?? []} filter={filter} onChange={setFilter} />
          </View>
          <SaleList
            sales={shown}
            selectedId={selected?.id}
            onSelect={setSelectedId}
            onClear={isFiltered(filter) ? () => setFilter(NO_FILTER) : undefined}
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
            onClose={() => setSelectedId("")}
          />
        ) : wide ? (
          <Paper>
            {shown ? <EmptyState icon={ReceiptText} title={t("hist_pick_hint")} /> : null}
          </Paper>
        ) : null}
      </View>
      {dialogs}
    </MainScreen>
  );
}

const styles = StyleSheet.create({
  columns: { flex: 1, flexDirection: "row" },
  left: { flex: 1 },
  filters: { padding: 12, paddingVertical: 8 },
  wideFilters: { paddingHorizontal: 16 },
});
