import { useFocusEffect } from "@react-navigation/native";
import { useCallback, useState } from "react";
import { changeOpenBill } from "../../shop/orders/openBill";
import { type PayBill, toPayParams } from "../../shop/payment/payBill";
import { amountDue, splitShareCtx } from "../../shop/payment/splitBill";
import { readCharges } from "../../shop/sales/billRecords";
import { type GroupPaid, getGroupPaid } from "../../shop/sales/groupPaid";
import { isTerminalUnboundError, nextSalesNum } from "../../shop/sales/numbering";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { openRoute } from "../navigation";

export type BillPayment = {
  /** What is recorded for this bill; null while there is nothing. */
  paidTotal: number | null;
  /** What there is to share: as it was sold, once a part is paid. */
  total: number;
  salesNum: string;
  error: string;
  payPart: (part: number) => void;
  payWhole: () => void;
};

/** Opens the payment for the whole bill or a part of it, and never for more than is owed. */
export function useBillPayment(bill: PayBill): BillPayment {
  const { t } = useLang();
  const { total, charges } = bill;
  const [drawn, setDrawn] = useState("");
  const [sale, setSale] = useState<GroupPaid | null>(null);
  const [error, setError] = useState("");
  const [, run] = useBusy();
  const salesNum = bill.salesNum || drawn;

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

  /** The empty text where the device has no numbers; null when one couldn't be drawn now. */
  const drawNumber = async (): Promise<string | null> => {
    try {
      const number = await nextSalesNum();
      setDrawn(number);
      // From now on the cart is this sale too, or it would be charged once more as a whole.
      changeOpenBill((open) => ({ ...open, salesNum: number }));
      return number;
    } catch (failure) {
      return isTerminalUnboundError(failure) ? "" : null;
    }
  };

  const openPart = async (part: number, number: string) => {
    const paid = number ? await readPaid(number) : null;
    // What was sold with the first part counts, whatever was put on the bill since.
    const amount = paid ? amountDue(part, paid.grandTotal || total, paid) : part;
    if (amount <= 0) return;
    const params = toPayParams({
      ...bill,
      total: amount,
      charges: readCharges(splitShareCtx(charges, amount, total)),
    });
    const group = { splitGroup: true, salesNum: number, orderTotal: total, orderCharges: charges };
    openRoute("Pay", number ? { ...params, ...group } : params);
  };

  const payWith = (open: (number: string) => Promise<void>) =>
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
    payPart: (part) => payWith((number) => openPart(part, number)),
    payWhole: () =>
      payWith(async (number) => {
        const paid = number ? await readPaid(number) : null;
        if (paid && paid.paidTotal > 0) return openPart(paid.grandTotal, number);
        openRoute("Pay", { ...toPayParams(bill), ...(number && { salesNum: number }) });
      }),
  };
}
