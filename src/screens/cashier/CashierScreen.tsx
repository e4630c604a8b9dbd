import { useEffect } from "react";
import { StyleSheet, View } from "react-native";
import { logAndReturn } from "../../base/failures";
import { fmtDateWithWeekday } from "../../base/time/format";
import { loadShiftState } from "../../shop/drawer/shiftGuard";
import { flushPendingCashCloses } from "../../shop/shifts/flushCashCloses";
import { AppText } from "../../ui/AppText";
import { ConnectionBadge } from "../../ui/ConnectionBadge";
import { colors, useIsWide } from "../../ui/theme";
import { useConnectivity } from "../../ui/useConnectivity";
import { useFreshData } from "../../ui/useFreshData";
import { useLang } from "../../ui/useLang";
import { getOutletName, getUserName } from "../home/headerNames";
import { ScreenWithDrawerMenu } from "../home/ScreenWithDrawerMenu";
import { CashierLayout } from "./CashierLayout";
import { AccessDeniedScreen, ShiftClosedScreen, wasShiftClosed } from "./CashierNotices";
import { useCashierBill } from "./useCashierBill";
import { useTerminalAccess } from "./useTerminalAccess";

/**
 * The screen on which the cashier takes orders. It keeps the open bill while other screens cover
 * it.
 */
export function CashierScreen() {
  const { t, lang } = useLang();
  const wide = useIsWide();
  const connectivity = useConnectivity();
  const cashier = useCashierBill();
  const access = useTerminalAccess();
  const { data: shift } = useFreshData(loadShiftState);
  useEffect(() => {
    flushPendingCashCloses().catch(logAndReturn("send a drawer's count"));
  }, []);

  const isShiftClosed = wasShiftClosed(shift);
  const today = fmtDateWithWeekday(new Date(), lang);
  return (
    <ScreenWithDrawerMenu
      title={getOutletName()}
      dot={isShiftClosed ? colors.red : colors.green}
      sub={`${getUserName()} | ${t(isShiftClosed ? "dash_shift_closed" : "dash_shift_open")}`}
      right={
        <View style={styles.right}>
          {wide ? <AppText color={colors.navyTint}>{today}</AppText> : null}
          <ConnectionBadge connectivity={connectivity} />
        </View>
      }
    >
      {access.isDenied ? (
        <AccessDeniedScreen {...access} />
      ) : isShiftClosed ? (
        <ShiftClosedScreen />
      ) : (
        <CashierLayout cashier={cashier} />
      )}
    </ScreenWithDrawerMenu>
  );
}

const styles = StyleSheet.create({
  right: { flexDirection: "row", alignItems: "center", gap: 16 },
});
