import { useCallback, useEffect, useRef, useState } from "react";
import { StyleSheet, useWindowDimensions, View, type ViewToken } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { stationOf } from "../../shop/kitchen/kitchenMenu";
import type { KitchenTicket } from "../../shop/kitchen/ticket";
import type { VoidedDishes } from "../../shop/kitchen/voidedDishes";
import { onQueueEmpty } from "../../shop/printing/sendPrints";
import { tillCodeIfAmbiguous } from "../../shop/sales/ids";
import { DisplayWarning } from "../../ui/DisplayWarning";
import { EmptyState } from "../../ui/EmptyState";
import { ErrorRow } from "../../ui/ErrorRow";
import { ChefHat } from "../../ui/icons";
import { ScreenHeader } from "../../ui/ScreenHeader";
import { FlatList } from "../../ui/scrolling";
import { useLang } from "../../ui/useLang";
import { useBackendReach } from "../displays/useBackendReach";
import { useWallLayout } from "../displays/useWallLayout";
import { WallScreen } from "../displays/WallScreen";
import { DrawerMenu } from "../home/DrawerMenu";
import { fitsFilter, KitchenFilters, NO_TICKET_FILTER } from "./KitchenFilters";
import { MoreTicketsButton } from "./MoreTicketsButton";
import { TicketCard } from "./TicketCard";
import { TicketSheet } from "./TicketSheet";
import { describeVoid } from "./ticketLook";
import { type ShowKitchenNews, useKitchenNews } from "./useKitchenNews";
import { useKitchenTickets } from "./useKitchenTickets";
import { useTicketMenu } from "./useTicketMenu";
import { useUnseenVoids } from "./useUnseenVoids";
import { VoidNotice } from "./VoidNotice";

/**
 * Lists the kitchen's tickets. Unserved ones of the last 24 hours come first, the newest at the
 * top.
 */
export function KitchenScreen() {
  const { t } = useLang();
  const { isUpright, isTablet } = useWallLayout();
  const { width } = useWindowDimensions();
  const columns = isUpright ? 2 : 3;
  const { isCutOff, isUpToDate } = useBackendReach();
  const menu = useTicketMenu();
  const [news, setNews] = useState<Parameters<ShowKitchenNews>>([""]);
  const showNews = useCallback<ShowKitchenNews>((...latest) => setNews(latest), []);
  useEffect(() => {
    const isPrintFailure = ([key]: Parameters<ShowKitchenNews>) => key === "kit_print_fail";
    return onQueueEmpty(() =>
      setNews((latest) => (isPrintFailure(latest) ? ["kit_print_ok"] : latest)),
    );
  }, []);
  const { voids, add: addVoid, clear: clearVoids } = useUnseenVoids();
  const reportVoid = useCallback(
    (voided: VoidedDishes) => {
      if (voided.isServed) showNews("hist_st_void", describeVoid(voided));
      else addVoid(voided);
    },
    [showNews, addVoid],
  );
  const { tickets, hasFailed, readAgain, advance } = useKitchenTickets(reportVoid);
  const now = useKitchenNews(showNews, readAgain);
  const [filter, setFilter] = useState(NO_TICKET_FILTER);
  const [selectedId, setSelectedId] = useState<string | null>(null);
  const [isMenuOpen, setIsMenuOpen] = useState(false);
  const [height, setHeight] = useState(0);
  const list = useRef<FlatList<KitchenTicket>>(null);
  const [visible, setVisible] = useState({ from: 0, to: Number.POSITIVE_INFINITY });
  const updateVisible = useCallback(({ viewableItems }: { viewableItems: ViewToken[] }) => {
    const from = viewableItems[0]?.index ?? 0;
    setVisible({ from, to: from + viewableItems.length });
  }, []);

  const advanceTicket = async (ticket: KitchenTicket) => {
    const refusal = await advance(ticket);
    if (refusal) showNews("", refusal);
  };

  const shown = tickets?.filter((each) => fitsFilter(each, stationOf(each, menu), filter));
  const showTicket = (ticket: KitchenTicket) => {
    const row = Math.floor((shown?.indexOf(ticket) ?? 0) / columns);
    list.current?.scrollToIndex({ index: row, viewPosition: 1 });
  };
  const numbers = shown?.map(({ no }) => no) ?? [];
  const cookingTickets = tickets?.filter(({ status }) => status === "Diproses") ?? [];
  const newTickets = tickets?.filter(({ status }) => status === "Baru") ?? [];
  const selected = tickets?.find(({ id }) => id === selectedId);
  const [newsKey, newsText] = news;
  const banner = [newsKey && t(newsKey), newsText].filter(Boolean).join(": ");
  // Makes the tickets so high that six of them fill a tablet's screen.
  const minHeight = isTablet ? Math.floor((height - SPACE_BELOW) / (isUpright ? 3 : 2)) - GAP : 0;
  return (
    <WallScreen style={styles.screen}>
      <ScreenHeader
        title={t("kit_title")}
        sub={`${fillPlaceholders(t("kit_count"), { n: shown?.length ?? 0 })} - ${newTickets.length} ${t("kit_new")} - ${cookingTickets.length} ${t("kit_proc")}`}
        onMenu={() => setIsMenuOpen(true)}
      />
      {isCutOff ? <DisplayWarning text={t("disp_offline_banner")} /> : null}
      {voids.length > 0 ? (
        <VoidNotice
          voids={voids}
          numbers={tickets?.map(({ no }) => no) ?? []}
          onSeen={clearVoids}
        />
      ) : null}
      <KitchenFilters filter={filter} onChange={setFilter} banner={banner} />
      {hasFailed ? <ErrorRow text={t("shift_db_error")} style={styles.error} /> : null}
      <View
        style={styles.grid}
        onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
      >
        {shown?.length === 0 ? (
          <EmptyState
            icon={ChefHat}
            title={t("kit_empty")}
            // Right after an outage, tickets that the backend has may still be missing.
            text={isUpToDate ? t("kit_empty_sub") : undefined}
            isLarge={isTablet}
          />
        ) : (
          <FlatList
            ref={list}
            key={columns}
            data={shown}
            numColumns={columns}
            keyExtractor={({ id }) => id}
            renderItem={({ item }) => (
              <View style={{ width: `${100 / columns}%`, padding: GAP / 2 }}>
                <TicketCard
                  menu={menu}
                  now={now}
                  minHeight={minHeight}
                  scale={Math.min(1, width / columns / FULL_SIZE_WIDTH)}
                  ticket={item}
                  till={tillCodeIfAmbiguous(item.no, numbers)}
                  onPress={setSelectedId}
                />
              </View>
            )}
            onViewableItemsChanged={updateVisible}
            // The row to scroll to hasn't been rendered yet, so its position is estimated.
            onScrollToIndexFailed={({ index, averageItemLength }) =>
              list.current?.scrollToOffset({ offset: index * averageItemLength })
            }
            viewabilityConfig={VIEWABILITY}
            contentContainerStyle={isTablet ? styles.ticketsWide : styles.tickets}
          />
        )}
        <MoreTicketsButton tickets={shown ?? []} visible={visible} now={now} onPress={showTicket} />
      </View>
      {selected ? (
        <TicketSheet
          menu={menu}
          now={now}
          ticket={selected}
          onAdvance={advanceTicket}
          tell={showNews}
          onClose={() => setSelectedId(null)}
        />
      ) : null}
      <DrawerMenu visible={isMenuOpen} onClose={() => setIsMenuOpen(false)} />
    </WallScreen>
  );
}

const VIEWABILITY = { itemVisiblePercentThreshold: 50 };

/**
 * The width of a ticket at which its texts have their full size. On narrower tickets they are
 * smaller.
 */
const FULL_SIZE_WIDTH = 420;
const GAP = 12;
const SPACE_BELOW = 6;

const styles = StyleSheet.create({
  // `ScreenHeader` already keeps its distance from the status bar.
  screen: { paddingTop: 0 },
  error: { marginHorizontal: 16 },
  grid: { flex: 1 },
  tickets: { padding: 6 },
  ticketsWide: { paddingHorizontal: 10, paddingBottom: SPACE_BELOW },
});
