import { useState } from "react";
import { withoutEmptyFields } from "../../base/withoutEmptyFields";
import { lacksTable } from "../../shop/orders/bill";
import { toBillParams, toCartDetail, toNewOrder } from "../../shop/orders/billParams";
import { billTotals } from "../../shop/orders/billTotals";
import type { OpenBillStore } from "../../shop/orders/createOpenBillStore";
import { nextPartToPay, worthForVoucher } from "../../shop/orders/nextPartToPay";
import { drawSalesNumOrSubstitute } from "../../shop/orders/savedBills";
import { getTillSettings } from "../../shop/orders/tillSettings";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { openRoute } from "../navigation";
import { askToDeleteEmptyOrder } from "../order/confirmOrderDeletion";
import { openUnpaidReceipt } from "../order/openUnpaidReceipt";

export type CashierActions = {
  /**
   * The message that the order still needs a table; empty if it has one. It is only updated when
   * the cashier presses a button that opens the bill or the payment.
   */
  orderNote: string;
  goCart: () => void;
  goPayDirect: () => void;
  save: () => void;
  /**
   * Opens the list of saved bills. If the open bill has dishes, it is saved first. It is then
   * marked as saved by the till itself, unless the cashier has saved it before.
   */
  goSaved: () => void;
  printReceipt: () => void;
  goPromo: () => void;
};

/**
 * Functions that lead from the cashier screen to the next screens. Each function uses the bill as
 * it is at the moment of the call.
 */
export function useCashierActions(open: OpenBillStore): CashierActions {
  const { t } = useLang();
  const [orderNote, setOrderNote] = useState("");
  const [, run] = useBusy();
  const computeTotals = () => billTotals(open.get(), getTillSettings());

  const checkTable = () => {
    const isMissing = lacksTable(open.get(), getTillSettings().flags);
    setOrderNote(isMissing ? t("dineinTableRequired") : "");
    return !isMissing;
  };

  const saveAndListBills = (isKeptByTill: boolean) =>
    run(async () => {
      if (!isKeptByTill && (await askToDeleteEmptyOrder(open.get()))) return;
      // Without dishes there is nothing to save, so only the list of saved bills is opened.
      if (open.get().lines.length === 0) return openRoute("LoadOrder");
      if (open.get().salesNum === "") {
        const salesNum = await drawSalesNumOrSubstitute();
        open.change((bill) => ({ ...bill, salesNum }));
      }
      openRoute("LoadOrder", {
        newOrder: { ...toNewOrder(open.get()), ...withoutEmptyFields({ isKeptByTill }) },
      });
    });

  return {
    orderNote,
    goCart: () => {
      if (checkTable()) openRoute("CartDetail", toCartDetail(open.get(), computeTotals()));
    },
    goPayDirect: () =>
      run(async () => {
        if (checkTable()) openRoute("Pay", toBillParams(...(await nextPartToPay(open.get()))));
      }),
    save: () => saveAndListBills(false),
    goSaved: () => saveAndListBills(true),
    printReceipt: () => void openUnpaidReceipt(open.get()),
    goPromo: () =>
      run(async () => {
        const subtotal = await worthForVoucher(open.get());
        openRoute("PromotionList", { returnTo: "Cashier", subtotal });
      }),
  };
}
