import { useEffect, useEffectEvent, useState } from "react";
import { markOpenBillPaying } from "../../shop/orders/openBill";
import { isQrisPaid, type QrisSale } from "../../shop/payment/qrisCode";
import { useBusy } from "../../ui/useBusy";
import { useCountdown } from "./useCountdown";

export type QrisStatus = "waiting" | "checking" | "paid" | "expired";

const VALID_SECONDS = 300;
const CHECK_EVERY_MS = 10_000;

/**
 * Checks every 10 seconds whether the guest has paid, until the payment code expires. Once the
 * guest has paid, calls `book`, which saves the payment and returns whether that worked. An answer
 * that arrives after the code has expired is ignored.
 */
export function useQrisStatus(sale: QrisSale, book: () => Promise<boolean>) {
  const [isBusy, run] = useBusy();
  const [isPaid, setIsPaid] = useState(false);
  const [checks, setChecks] = useState(0);
  const [isAnswered, setIsAnswered] = useState<boolean | null>(null);
  const { secondsLeft, isOver, startAgain } = useCountdown(VALID_SECONDS, isPaid);
  const unpaidStatus = secondsLeft === 0 ? "expired" : isBusy ? "checking" : "waiting";
  const status: QrisStatus = isPaid ? "paid" : unpaidStatus;

  const check = () =>
    run(async () => {
      setChecks(checks + 1);
      // Marks the open bill as being paid. Otherwise it would be saved as unpaid if the cashier
      // screen closes during the check.
      const unmarkPaying = markOpenBillPaying(sale.salesNum);
      const answer = await isQrisPaid(sale, checks + 1);
      setIsAnswered(answer !== null);
      const hasPaid = answer === true && !isOver();
      if (hasPaid) setIsPaid(true);
      if (!hasPaid || !(await book())) unmarkPaying();
    });

  const checkAutomatically = useEffectEvent(check);
  useEffect(() => {
    if (status !== "waiting") return;
    const timer = setInterval(checkAutomatically, CHECK_EVERY_MS);
    return () => clearInterval(timer);
  }, [status]);

  return {
    status,
    isBusy,
    secondsLeft,
    checks,
    /** Whether the last check got an answer; null until the first check has ended. */
    isAnswered,
    check,
    renew: startAgain,
    bookAgain: () => run(book),
  };
}
