import { useFocusEffect } from "@react-navigation/native";
import { useCallback } from "react";
import type { OpenBill } from "../../shop/orders/createOpenBill";
import { isUsedUp } from "../../shop/vouchers/usedUp";
import { pullMaster } from "../../sync/pull/pullMaster";

/**
 * While an order was saved, others may have used up its voucher, here or at another till: then it comes off once the
 * order is in front again. Nobody waits for the backend, and what it says once the order is being paid comes too late.
 */
export function useUsedVoucher(open: OpenBill, order: number, onUsed: (code: string) => void) {
  useFocusEffect(
    // biome-ignore lint/correctness/useExhaustiveDependencies: each order counts once, and each return to it
    useCallback(() => {
      const { voucher, salesNum } = open.get();
      if (!voucher || salesNum === "" || order !== open.getOrder()) return;
      let isInFront = true;
      const isMeant = () =>
        isInFront && order === open.getOrder() && open.get().voucher === voucher;
      const check = async (hasJustTold: boolean) => {
        if (!(await isUsedUp(voucher.code, salesNum, hasJustTold)) || !isMeant()) return;
        // It stays among the saved ones as it is: the other sale may be voided.
        const wasStored = open.isStored();
        open.change((now) => ({ ...now, voucher: null }));
        if (wasStored) open.noteStored(true);
        onUsed(voucher.code);
      };
      const checkTwice = async () => {
        await check(false);
        if (!isMeant()) return;
        const { per } = await pullMaster(["voucher"]);
        await check("voucher" in per);
      };
      // Without an answer the guests keep it.
      checkTwice().catch(() => null);
      return () => {
        isInFront = false;
      };
    }, [open, order]),
  );
}
