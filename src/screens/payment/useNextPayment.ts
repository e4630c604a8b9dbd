import { useCallback } from "react";
import { toLoadParams } from "../../shop/orders/loadBill";
import type { SuccessParams } from "../../shop/orders/params";
import {
  findAmountLeft,
  findFollowUpOrder,
  toRestPayParams,
} from "../../shop/payment/afterPayment";
import { rp } from "../../ui/theme";
import { useFreshData } from "../../ui/useFreshData";
import { useLang } from "../../ui/useLang";
import { goBackTo, openRoute } from "../navigation";

type NextPayment = {
  /**
   * The amount of the sale that is still due. null until it is known, and if one payment has paid
   * the whole bill.
   */
  rest: number | null;
  /**
   * The button that opens the next payment. null until it is known what is due, and if these guests
   * have nothing more to pay.
   */
  payNext: { title: string; onPress: () => void } | null;
};

const NO_PAYMENT: SuccessParams = {};

/**
 * Finds out what the same guests pay next: the rest of the sale, and after that the dishes that
 * they ordered later.
 */
export function useNextPayment(success = NO_PAYMENT): NextPayment {
  const { t } = useLang();
  const load = useCallback(
    async () => ({ rest: await findAmountLeft(success), next: await findFollowUpOrder(success) }),
    [success],
  );
  // Reads both again when the cashier returns to this screen, because the order may have been
  // changed, voided or saved.
  const { rest = null, next = null } = useFreshData(load).data ?? {};
  const createPayButton = (amount: number, onPress: () => void) => ({
    title: `${t("pay")} | ${rp(amount)} ›`,
    onPress,
  });
  if (rest) {
    const payRest = () => {
      if (!goBackTo("BillPreview", "SplitBill")) openRoute("Pay", toRestPayParams(success, rest));
    };
    return { rest, payNext: createPayButton(rest, payRest) };
  }
  const openNext = async () => {
    // Reads the order again. If its guests have cancelled it, it is deleted shortly after the
    // cashier screen closes, and must not be opened again.
    const order = await findFollowUpOrder(success).catch(() => next);
    openRoute("Cashier", order ? toLoadParams(order) : undefined);
  };
  return { rest, payNext: next && createPayButton(next.total, openNext) };
}
