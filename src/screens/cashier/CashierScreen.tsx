import { useEffect, useState } from "react";
import { StyleSheet, View } from "react-native";
import { fmtWeekday } from "../../base/time/format";
import { flushPendingCashCloses } from "../../shop/shifts/flushCashCloses";
import { loadShiftState } from "../../shop/shifts/shiftGuard";
import { AppText } from "../../ui/AppText";
import { ConnectionBadge } from "../../ui/ConnectionBadge";
import { ScreenHeader } from "../../ui/ScreenHeader";
import { colors, useIsWide } from "../../ui/theme";
import { useConnectivity } from "../../ui/useConnectivity";
import { useFreshData } from "../../ui/useFreshData";
import { useLang } from "../../ui/useLang";
import { DrawerMenu } from "../home/DrawerMenu";
import { outletName, userName } from "../home/whoIsHere";
import { AccessBlock, isClosed, ShiftBlock } from "./CashierBlock";
import { Counter } from "./Counter";
import { useCashierBill } from "./useCashierBill";
import { useTerminalAccess } from "./useTerminalAccess";

/** Where orders are taken. It keeps its bill while other screens lie above it. */
export function CashierScreen() {
  const { t, lang } = useLang();
  const wide = useIsWide();
  const connectivity = useConnectivity();
  const cashier = useCashierBill();
  const access = useTerminalAccess();
  const { data: shift } = useFreshData(loadShiftState);
  const [isMenuOpen, setIsMenuOpen] = useState(false);
  useEffect(() => {
    flushPendingCashCloses().catch(() => {});
  }, []);

  const isShiftClosed = isClosed(shift);
  const today = fmtWeekday(new Date(), lang);
  return (
    <View style={styles.screen}>
      <ScreenHeader
        title={outletName()}
        dot={isShiftClosed ? colors.red : colors.green}
        sub={`${userName()} | ${t(isShiftClosed ? "dash_shift_closed" : "dash_shift_open")}`}
        onMenu={() => setIsMenuOpen(true)}
        right={
          <View style={styles.right}>
            {wide ? <AppText color={colors.navyTint}>{today}</AppText> : null}
            <ConnectionBadge connectivity={connectivity} />
          </View>
        }
      />
      {access.isDenied ? (
        <AccessBlock {...access} />
      ) : isShiftClosed ? (
        <ShiftBlock />
      ) : (
        <Counter cashier={cashier} />
      )}
      <DrawerMenu visible={isMenuOpen} onClose={() => setIsMenuOpen(false)} />
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: colors.bg },
  right: { flexDirection: "row", alignItems: "center", gap: 16 },
});
