import { StyleSheet, View } from "react-native";
import type { TicketStation } from "../../shop/kitchen/kitchenMenu";
import type { KitchenTicket } from "../../shop/kitchen/ticket";
import { AppText } from "../../ui/AppText";
import { ChipRow, SegmentedControl } from "../../ui/ChoiceChips";
import { useLang } from "../../ui/useLang";
import { useWallLayout } from "../displays/useWallLayout";
import { STATION_KEYS, TICKET_STATUS_KEYS } from "./ticketLook";

const STATUSES = ["Semua", "Baru", "Diproses", "Selesai"] as const;
const STATIONS = ["Semua", "Dapur", "Checker"] as const;

type KitchenFilter = {
  status: (typeof STATUSES)[number];
  station: (typeof STATIONS)[number];
};

export const NO_TICKET_FILTER: KitchenFilter = { status: "Semua", station: "Semua" };

export function fitsFilter(
  { status }: KitchenTicket,
  station: TicketStation,
  filter: KitchenFilter,
): boolean {
  return ["Semua", status].includes(filter.status) && ["Semua", station].includes(filter.station);
}

type KitchenFiltersProps = {
  filter: KitchenFilter;
  onChange: (filter: KitchenFilter) => void;
  /** A text about the last event, for example a new ticket. */
  banner: string;
};

export function KitchenFilters({ filter, onChange, banner }: KitchenFiltersProps) {
  const { t } = useLang();
  const { isUpright, size } = useWallLayout();
  return (
    <View style={[styles.filters, !isUpright && styles.row]}>
      <View style={!isUpright && styles.statuses}>
        <SegmentedControl
          isOnGround
          choices={STATUSES}
          labelOf={(each) => t(each === "Semua" ? "c_all" : TICKET_STATUS_KEYS[each])}
          chosen={filter.status}
          onChoose={(status) => onChange({ ...filter, status })}
        />
      </View>
      <View>
        <ChipRow
          choices={STATIONS}
          labelOf={(each) => t(each === "Semua" ? "kit_station_all" : STATION_KEYS[each])}
          chosen={filter.station}
          onChoose={(station) => onChange({ ...filter, station })}
        />
      </View>
      <AppText
        accessibilityLiveRegion="polite"
        weight="bold"
        size={size(20, 16)}
        numberOfLines={isUpright ? 1 : 2}
        style={isUpright ? styles.banner : styles.bannerBeside}
      >
        {banner}
      </AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  filters: { gap: 6, paddingTop: 8, paddingHorizontal: 12 },
  row: { flexDirection: "row", alignItems: "center", gap: 16, height: 64, paddingHorizontal: 16 },
  statuses: { width: 400, flexShrink: 1 },
  // Its space is kept while it is empty, so that the tickets don't move.
  banner: { height: 22, lineHeight: 22, paddingHorizontal: 4 },
  bannerBeside: { flex: 1, minWidth: 200, lineHeight: 24, textAlign: "right" },
});
