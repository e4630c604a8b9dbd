import { useCallback } from "react";
import { toLoadedBill } from "../../shop/orders/loadBill";
import type { SuccessParams } from "../../shop/orders/params";
import { findNext, findRest, toRest } from "../../shop/payment/afterPayment";
import { rp } from "../../ui/theme";
import { useFreshData } from "../../ui/useFreshData";
import { useLang } from "../../ui/useLang";
import { goBackTo, openRoute } from "../navigation";

type NextPayment = {
  /** What is still owed of the sale; null when it was paid at once. */
  rest: number | null;
  /** The button that leads on; null when the same guests have nothing more to pay. */
  payNext: { title: string; onPress: () => void } | null;
};

const NO_PAYMENT: SuccessParams = {};

/** While something is owed, the next guest pays where this one did, and then what was ordered since. */
export function useNextPayment(success = NO_PAYMENT): NextPayment {
  const { t } = useLang();
  const load = useCallback(
    async () => ({ rest: await findRest(success), next: await findNext(success) }),
    [success],
  );
  // Whoever comes back has changed it, voided it, or saved it for later.
  const { rest = null, next = null } = useFreshData(load).data ?? {};
  const payButton = (amount: number, onPress: () => void) => ({
    title: `${t("pay")} | ${rp(amount)} ›`,
    onPress,
  });
  if (rest) {
    const payRest = () => {
      if (!goBackTo("BillPreview", "SplitBill")) openRoute("Pay", toRest(success, rest));
    };
    return { rest, payNext: payButton(rest, payRest) };
  }
  const openNext = async () => {
    // An order that guests have cancelled goes a moment after the cashier has left it, and mustn't come back.
    const order = await findNext(success).catch(() => next);
    openRoute("Cashier", order ? toLoadedBill(order) : undefined);
  };
  return { rest, payNext: next && payButton(next.total, openNext) };
}
