import { useState } from "react";
import { whatCounts } from "../../base/whatCounts";
import { lacksTable } from "../../shop/orders/bill";
import { billTotals } from "../../shop/orders/billTotals";
import type { OpenBill } from "../../shop/orders/createOpenBill";
import { toCartDetail, toNewOrder, toWholeBill } from "../../shop/orders/handOn";
import { needSalesNum } from "../../shop/orders/savedBills";
import { takeRest, worthForVoucher } from "../../shop/orders/takeRest";
import { getTillSettings } from "../../shop/orders/tillSettings";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { openRoute } from "../navigation";
import { askAboutEmptied } from "../order/askToDelete";
import { printUnpaid } from "../order/printUnpaid";

export type OrderSteps = {
  /** What has to be done first. */
  orderNote: string;
  goCart: () => void;
  goPayDirect: () => void;
  save: () => void;
  /** A look at the list, before which the till keeps the order. */
  goSaved: () => void;
  printReceipt: () => void;
  goPromo: () => void;
};

/** The ways from the cashier to the next screens, with the bill as it is at the press. */
export function useOrderSteps(open: OpenBill): OrderSteps {
  const { t } = useLang();
  const [orderNote, setOrderNote] = useState("");
  const [, run] = useBusy();
  const totalsNow = () => billTotals(open.get(), getTillSettings());

  const hasTable = () => {
    const isMissing = lacksTable(open.get(), getTillSettings().flags);
    setOrderNote(isMissing ? t("dineinTableRequired") : "");
    return !isMissing;
  };

  const store = (isKeptByTill: boolean) =>
    run(async () => {
      if (!isKeptByTill && (await askAboutEmptied(open.get()))) return;
      // Without a dish there is nothing to save: whoever comes here wants to see the list.
      if (open.get().lines.length === 0) return openRoute("LoadOrder");
      if (open.get().salesNum === "") {
        const salesNum = await needSalesNum();
        open.change((bill) => ({ ...bill, salesNum }));
      }
      openRoute("LoadOrder", {
        newOrder: { ...toNewOrder(open.get()), ...whatCounts({ isKeptByTill }) },
      });
    });

  return {
    orderNote,
    goCart: () => {
      if (hasTable()) openRoute("CartDetail", toCartDetail(open.get(), totalsNow()));
    },
    goPayDirect: () =>
      run(async () => {
        if (hasTable()) openRoute("Pay", toWholeBill(...(await takeRest(open.get()))));
      }),
    save: () => store(false),
    goSaved: () => store(true),
    printReceipt: () => void printUnpaid(open.get()),
    goPromo: () =>
      run(async () => {
        const subtotal = await worthForVoucher(open.get());
        openRoute("PromotionList", { returnTo: "Cashier", subtotal });
      }),
  };
}
