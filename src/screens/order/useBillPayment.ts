import { useFocusEffect } from "@react-navigation/native";
import { useCallback, useState } from "react";
import { changeOpenBill } from "../../shop/orders/openBill";
import { type PayBill, toPayParams } from "../../shop/payment/payBill";
import { amountDueOfPart, splitShareCtx } from "../../shop/payment/splitBill";
import { type GroupPaid, getGroupPaid } from "../../shop/sales/groupPaid";
import { readCharges } from "../../shop/sales/guestsAndCharges";
import { isTerminalUnboundError, nextSalesNum } from "../../shop/sales/numbering";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { openRoute } from "../navigation";

export type BillPaymentState = {
  /** The amount that was paid so far; null until it is known, and before the first payment. */
  paidTotal: number | null;
  /**
   * The total that the guests divide. Before the first payment, this is the total of the bill.
   * After it, this is the total of the stored sale, whatever is added to the bill.
   */
  total: number;
  salesNum: string;
  error: string;
  payPart: (part: number) => void;
  payWhole: () => void;
};

/**
 * Returns functions that open the payment screen for the whole bill or for a part of it. Once
 * guests have paid something, the amount is limited to what is still due.
 */
export function useBillPayment(bill: PayBill): BillPaymentState {
  const { t } = useLang();
  const { total, charges } = bill;
  const [drawnNumber, setDrawnNumber] = useState("");
  const [sale, setSale] = useState<GroupPaid | null>(null);
  const [error, setError] = useState("");
  const [, run] = useBusy();
  const salesNum = bill.salesNum || drawnNumber;

  const readPaid = useCallback(async (number: string) => {
    const paid = await getGroupPaid(number);
    setSale(paid.payCount > 0 ? paid : null);
    return paid;
  }, []);
  useFocusEffect(
    useCallback(() => {
      if (salesNum) void readPaid(salesNum);
    }, [salesNum, readPaid]),
  );

  /**
   * Draws an order number. Returns "" if the device isn't bound to a terminal, and null if no
   * number can be drawn now.
   */
  const drawNumber = async (): Promise<string | null> => {
    try {
      const number = await nextSalesNum();
      setDrawnNumber(number);
      // Gives the open bill the same number. Otherwise the cashier could charge the whole bill
      // again.
      changeOpenBill((open) => ({ ...open, salesNum: number }));
      return number;
    } catch (failure) {
      return isTerminalUnboundError(failure) ? "" : null;
    }
  };

  const openPart = async (part: number, number: string) => {
    const paid = number ? await readPaid(number) : null;
    // Once a part is paid, the stored sale's total counts. Later changes of the bill don't.
    const amount = paid ? amountDueOfPart(part, paid.grandTotal || total, paid) : part;
    if (amount <= 0) return;
    const params = toPayParams({
      ...bill,
      total: amount,
      charges: readCharges(splitShareCtx(charges, amount, total)),
    });
    const group = { splitGroup: true, salesNum: number, orderTotal: total, orderCharges: charges };
    openRoute("Pay", number ? { ...params, ...group } : params);
  };

  const payWithNumber = (open: (number: string) => Promise<void>) =>
    run(async () => {
      const number = salesNum || (await drawNumber());
      setError(number === null ? t("pay_issue_fail") : "");
      if (number !== null) await open(number);
    });

  return {
    paidTotal: sale?.paidTotal ?? null,
    total: sale?.grandTotal || total,
    salesNum,
    error,
    payPart: (part) => payWithNumber((number) => openPart(part, number)),
    payWhole: () =>
      payWithNumber(async (number) => {
        const paid = number ? await readPaid(number) : null;
        if (paid && paid.paidTotal > 0) return openPart(paid.grandTotal, number);
        openRoute("Pay", { ...toPayParams(bill), ...(number && { salesNum: number }) });
      }),
  };
}
