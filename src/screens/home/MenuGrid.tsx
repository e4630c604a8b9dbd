import { StyleSheet, TouchableOpacity, View } from "react-native";
import type { TextKey } from "../../base/i18n/lookup";
import type { Dashboard } from "../../shop/dashboard/loadDashboard";
import { AppText } from "../../ui/AppText";
import {
  Armchair,
  CalendarDays,
  ChartColumn,
  Clock,
  History,
  type Icon,
  ReceiptText,
  Settings,
  ShoppingBag,
  ShoppingCart,
  Users,
  Wallet,
} from "../../ui/icons";
import { joinTexts } from "../../ui/joinTexts";
import { colors, radius, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import type { RouteWithoutParams } from "../navigation";
import { useNewOrderCount } from "./useNewOrderCount";

export type MenuRoute = (typeof TILES)[number]["route"];

const TILES = [
  { route: "Cashier", titleKey: "nav_order", detailKey: "nav_cashier", icon: ShoppingCart },
  { route: "Tables", titleKey: "nav_tables", detailKey: "nav_layout", icon: Armchair },
  { route: "Booking", titleKey: "nav_booking", detailKey: "nav_booking_sub", icon: CalendarDays },
  { route: "Shift", titleKey: "nav_shift", detailKey: "nav_shift_sub", icon: Clock },
  { route: "History", titleKey: "nav_history", detailKey: "nav_history_sub", icon: History },
  { route: "Recap", titleKey: "nav_recap", detailKey: "nav_recap_sub", icon: ChartColumn },
  { route: "QelOrder", titleKey: "nav_qel", detailKey: "nav_online_orders", icon: ShoppingBag },
  { route: "Member", titleKey: "nav_member", icon: Users },
  { route: "Expense", titleKey: "nav_expense", detailKey: "nav_expense_sub", icon: ReceiptText },
  { route: "PettyCash", titleKey: "nav_petty", detailKey: "nav_petty_sub", icon: Wallet },
  { route: "Settings", titleKey: "nav_settings", detailKey: "nav_settings_sub", icon: Settings },
] as const satisfies readonly {
  route: RouteWithoutParams;
  titleKey: TextKey;
  detailKey?: TextKey;
  icon: Icon;
}[];

/**
 * The number and its unit on some tiles, for example "12 trx". A tile has none until its number is
 * known.
 */
type TileCounts = Partial<Record<MenuRoute, [number, TextKey]>>;

function tileCountsOf(data: Dashboard | null): TileCounts {
  if (!data) return {};
  const occupied = data.tables.filter(({ s }) => s === "busy").length;
  return {
    Cashier: [data.today.trx, "unit_trx"],
    Tables: [occupied, "unit_filled"],
    Member: [data.members, "unit_registered"],
  };
}

type MenuGridProps = { data: Dashboard | null; onOpen: (route: MenuRoute) => void };

export function MenuGrid({ data, onOpen }: MenuGridProps) {
  const { t } = useLang();
  const wide = useIsWide();
  const newOrders = useNewOrderCount();
  const counts: TileCounts = {
    ...tileCountsOf(data),
    ...(newOrders !== null && { QelOrder: [newOrders, "unit_new"] }),
  };
  return (
    <View style={styles.grid}>
      {TILES.map(({ route, titleKey, icon, ...tile }) => {
        const [count, unit] = counts[route] ?? [];
        const detail = joinTexts([
          "detailKey" in tile && t(tile.detailKey),
          unit && `${count} ${t(unit)}`,
        ]);
        return (
          <View key={route} style={[styles.place, wide && styles.widePlace]}>
            <MenuTile
              icon={icon}
              title={t(titleKey)}
              detail={detail}
              isWide={wide}
              onPress={() => onOpen(route)}
            />
          </View>
        );
      })}
    </View>
  );
}

type MenuTileProps = {
  icon: Icon;
  title: string;
  detail: string;
  isWide: boolean;
  onPress: () => void;
};

function MenuTile({ icon: Sign, title, detail, isWide, onPress }: MenuTileProps) {
  return (
    <TouchableOpacity
      accessibilityRole="button"
      onPress={onPress}
      style={[styles.tile, isWide && styles.tileWide]}
    >
      <Sign size={24} color={colors.navy} />
      <View style={styles.words}>
        <AppText weight="semibold" size={isWide ? 16 : 15} color={colors.navy}>
          {title}
        </AppText>
        {detail ? (
          <AppText size={13} color={colors.muted}>
            {detail}
          </AppText>
        ) : null}
      </View>
    </TouchableOpacity>
  );
}

const styles = StyleSheet.create({
  grid: { flexDirection: "row", flexWrap: "wrap", marginVertical: -4, marginHorizontal: -6 },
  place: { flexBasis: "50%", flexGrow: 1, paddingVertical: 4, paddingHorizontal: 6 },
  widePlace: { flexBasis: "25%", flexGrow: 0 },
  tile: {
    flexGrow: 1,
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: 68,
    paddingVertical: 8,
    paddingHorizontal: 14,
    borderRadius: radius.xl,
    borderWidth: 1,
    borderColor: colors.line,
    backgroundColor: colors.card,
  },
  tileWide: { minHeight: 64 },
  words: { flex: 1 },
});
