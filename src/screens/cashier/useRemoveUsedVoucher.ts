import { useFocusEffect } from "@react-navigation/native";
import { useCallback } from "react";
import type { OpenBillStore } from "../../shop/orders/createOpenBillStore";
import { isVoucherUsedUp } from "../../shop/vouchers/usedUp";
import { pullMaster } from "../../sync/pull/pullMaster";

/**
 * Removes the open order's voucher if other orders have used it up, here or at another till. This
 * is checked when a saved order is opened, and each time the cashier screen returns to the front:
 * first on this device, then with the backend. An order without a number isn't checked. The cashier
 * can go on meanwhile. An answer that arrives after the cashier screen was left is ignored.
 */
export function useRemoveUsedVoucher(
  open: OpenBillStore,
  order: number,
  onUsed: (code: string) => void,
) {
  useFocusEffect(
    // biome-ignore lint/correctness/useExhaustiveDependencies: each order counts once, and each return to it
    useCallback(() => {
      const { voucher, salesNum } = open.get();
      if (!voucher || salesNum === "" || order !== open.getOrder()) return;
      let isFocused = true;
      const isStillOnBill = () =>
        isFocused && order === open.getOrder() && open.get().voucher === voucher;
      const check = async (isJustPulled: boolean) => {
        if (!(await isVoucherUsedUp(voucher.code, salesNum, isJustPulled)) || !isStillOnBill())
          return;
        // The saved bill keeps its voucher, because the sale that used it may still be voided.
        const wasStored = open.isStored();
        open.change((bill) => ({ ...bill, voucher: null }));
        if (wasStored) open.noteStored(true);
        onUsed(voucher.code);
      };
      const checkTwice = async () => {
        await check(false);
        if (!isStillOnBill()) return;
        const { per } = await pullMaster(["voucher"]);
        await check("voucher" in per);
      };
      // If the check fails, the order keeps its voucher.
      checkTwice().catch(() => null);
      return () => {
        isFocused = false;
      };
    }, [open, order]),
  );
}
