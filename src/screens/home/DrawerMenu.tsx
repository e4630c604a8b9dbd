import { useEffect, useState } from "react";
import { Pressable, StyleSheet, TouchableOpacity, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { getDeviceRole, subscribeDeviceRole } from "../../session/device/deviceRole";
import { subscribeSession } from "../../session/session";
import { getShiftStatus } from "../../shop/drawer/shiftGuard";
import { AppText } from "../../ui/AppText";
import { SegmentedControl } from "../../ui/ChoiceChips";
import { ChevronRight, LogOut } from "../../ui/icons";
import { Overlay } from "../../ui/Overlay";
import { StateTag } from "../../ui/StateTag";
import { ScrollView } from "../../ui/scrolling";
import { colors, radius, useIsWide } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { whenLoaded } from "../../ui/whenLoaded";
import { currentRoute, openCashierScreen, openRoute } from "../navigation";
import { type Destination, destinationsFor, needsShift } from "./destinations";
import { getOutletName, getUserName } from "./headerNames";
import { signOutUser } from "./signOutUser";
import { useNewOrderCount } from "./useNewOrderCount";

type DrawerMenuProps = { visible: boolean; onClose: () => void };

/** The app's menu at the left edge, with the main screens that this terminal may open. */
export function DrawerMenu({ visible, onClose }: DrawerMenuProps) {
  useRenderOnChange();
  const isShiftOpen = useIsShiftOpen(visible);
  if (!visible) return null;

  const choose = ({ route }: Destination) => {
    onClose();
    if (isShiftOpen === false && needsShift(route, getDeviceRole())) openRoute("Shift");
    else if (route === "Cashier") openCashierScreen();
    else openRoute(route);
  };
  return (
    <Overlay animationType="none" onClose={onClose}>
      <View style={styles.screen}>
        <Panel isShiftOpen={isShiftOpen} onChoose={choose} onClose={onClose} />
        <Pressable accessible={false} onPress={onClose} style={styles.beside} />
      </View>
    </Overlay>
  );
}

type PanelProps = {
  isShiftOpen: boolean | null;
  onChoose: (destination: Destination) => void;
  onClose: () => void;
};

function Panel({ isShiftOpen, onChoose, onClose }: PanelProps) {
  const { t, lang, setLang, isLocked } = useLang();
  const wide = useIsWide();
  const { top } = useSafeAreaInsets();
  const [isSigningOut, run] = useBusy();
  const current = currentRoute();
  const newOrders = useNewOrderCount();
  return (
    <View style={[styles.panel, wide && styles.panelWide]}>
      <View style={[styles.head, { height: 56 + top, paddingTop: top }]}>
        <AppText weight="bold" size={17} color={colors.white} numberOfLines={1}>
          {getOutletName()}
        </AppText>
        <ShiftLine isOpen={isShiftOpen} />
      </View>
      <ScrollView>
        {destinationsFor(getDeviceRole()).map((destination) => (
          <Row
            key={destination.route}
            destination={destination}
            isCurrent={destination.route === current}
            news={destination.route === "QelOrder" && newOrders ? newOrders : 0}
            onPress={() => onChoose(destination)}
          />
        ))}
      </ScrollView>
      <View style={styles.foot}>
        {isLocked ? null : (
          <SegmentedControl
            choices={["id", "en"]}
            labelOf={(each) => t(each === "id" ? "c_id" : "c_en")}
            chosen={lang}
            onChoose={setLang}
          />
        )}
        <TouchableOpacity
          accessibilityRole="button"
          disabled={isSigningOut}
          onPress={() =>
            run(async () => {
              await signOutUser();
              onClose();
            })
          }
          style={styles.logout}
        >
          <LogOut size={20} color={colors.red} />
          <AppText weight="bold" size={16} color={DARK_RED}>
            {isSigningOut ? "…" : t("action_logout")}
          </AppText>
        </TouchableOpacity>
      </View>
    </View>
  );
}

function ShiftLine({ isOpen }: { isOpen: boolean | null }) {
  const { t } = useLang();
  const dotColor = isOpen === null ? colors.amber : isOpen ? colors.green : colors.red;
  const stateText =
    isOpen === null ? "" : ` | ${t(isOpen ? "dash_shift_open" : "dash_shift_closed")}`;
  return (
    <View style={styles.user}>
      <View style={[styles.dot, { backgroundColor: dotColor }]} />
      <AppText size={13} color={colors.navyTint} numberOfLines={1}>
        {getUserName() + stateText}
      </AppText>
    </View>
  );
}

type RowProps = {
  destination: Destination;
  isCurrent: boolean;
  /** How many new items the screen has, for example online orders. */
  news: number;
  onPress: () => void;
};

function Row({ destination, isCurrent, news, onPress }: RowProps) {
  const { t } = useLang();
  const { icon: Sign, titleKey, detailKey } = destination;
  return (
    <TouchableOpacity
      accessibilityRole="menuitem"
      accessibilityLabel={t(titleKey)}
      aria-selected={isCurrent}
      onPress={onPress}
      style={[styles.row, isCurrent && styles.current]}
    >
      <Sign size={24} color={colors.navy} />
      <View style={styles.words}>
        <AppText weight={isCurrent ? "bold" : "semibold"} size={15} color={colors.text}>
          {t(titleKey)}
        </AppText>
        <AppText size={12} color={colors.muted}>
          {t(detailKey)}
        </AppText>
      </View>
      {news > 0 ? <StateTag tone="part" text={`${news} ${t("qel_new_badge")}`} /> : null}
      <ChevronRight size={18} color={colors.faint} />
    </TouchableOpacity>
  );
}

/** Whether a shift is open; null if that isn't known yet, or if there has never been one. */
function useIsShiftOpen(visible: boolean): boolean | null {
  const [isOpen, setIsOpen] = useState<boolean | null>(null);
  useEffect(() => {
    if (!visible) return;
    return whenLoaded(getShiftStatus(), (status) => {
      if (!status?.dbError) setIsOpen(status ? status.open : null);
    });
  }, [visible]);
  return isOpen;
}

/**
 * Renders the menu again when the user or the device's role changes. The role is read from the
 * store and may arrive after the first render.
 */
function useRenderOnChange(): void {
  const [, redraw] = useState(0);
  useEffect(() => {
    const renderAgain = () => redraw((count) => count + 1);
    const stops = [subscribeSession(renderAgain), subscribeDeviceRole(renderAgain)];
    return () => {
      for (const stop of stops) stop();
    };
  }, []);
}

/** A darker red than `colors.red`, which is hard to read on a pale background. */
const DARK_RED = "#B4232A";

const styles = StyleSheet.create({
  screen: { flex: 1, flexDirection: "row" },
  beside: { flex: 1 },
  panel: { width: 300, backgroundColor: colors.card },
  panelWide: { width: 400, maxWidth: "42%" },
  head: { justifyContent: "center", paddingHorizontal: 16, backgroundColor: colors.navy },
  user: { flexDirection: "row", alignItems: "center", gap: 6 },
  dot: { width: 8, height: 8, borderRadius: 4 },
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 14,
    minHeight: 48,
    paddingVertical: 5,
    paddingHorizontal: 16,
  },
  current: { backgroundColor: colors.paleBlue },
  words: { flex: 1 },
  foot: {
    gap: 8,
    paddingVertical: 8,
    paddingHorizontal: 12,
    borderTopWidth: 1,
    borderColor: colors.line,
  },
  logout: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "center",
    gap: 8,
    height: 48,
    borderRadius: radius.lg,
    backgroundColor: colors.paleRed,
  },
});
