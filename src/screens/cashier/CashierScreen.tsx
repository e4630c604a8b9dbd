import { useEffect } from "react";
import { StyleSheet, View } from "react-native";
import { noteFailure } from "../../base/failures";
import { fmtWeekday } from "../../base/time/format";
import { loadShiftState } from "../../shop/drawer/shiftGuard";
import { flushPendingCashCloses } from "../../shop/shifts/flushCashCloses";
import { AppText } from "../../ui/AppText";
import { ConnectionBadge } from "../../ui/ConnectionBadge";
import { colors, useIsWide } from "../../ui/theme";
import { useConnectivity } from "../../ui/useConnectivity";
import { useFreshData } from "../../ui/useFreshData";
import { useLang } from "../../ui/useLang";
import { MainScreen } from "../home/MainScreen";
import { outletName, userName } from "../home/whoIsHere";
import { AccessBlock, isClosed, ShiftBlock } from "./CashierBlock";
import { Counter } from "./Counter";
import { useCashierBill } from "./useCashierBill";
import { useTerminalAccess } from "./useTerminalAccess";

/**
 * The screen on which the cashier takes orders. Its bill stays while other screens are open above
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
    flushPendingCashCloses().catch(noteFailure("send a drawer's count"));
  }, []);

  const isShiftClosed = isClosed(shift);
  const today = fmtWeekday(new Date(), lang);
  return (
    <MainScreen
      title={outletName()}
      dot={isShiftClosed ? colors.red : colors.green}
      sub={`${userName()} | ${t(isShiftClosed ? "dash_shift_closed" : "dash_shift_open")}`}
      right={
        <View style={styles.right}>
          {wide ? <AppText color={colors.navyTint}>{today}</AppText> : null}
          <ConnectionBadge connectivity={connectivity} />
        </View>
      }
    >
      {access.isDenied ? (
        <AccessBlock {...access} />
      ) : isShiftClosed ? (
        <ShiftBlock />
      ) : (
        <Counter cashier={cashier} />
      )}
    </MainScreen>
  );
}

const styles = StyleSheet.create({
  right: { flexDirection: "row", alignItems: "center", gap: 16 },
});
