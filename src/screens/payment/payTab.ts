import type { ReactNode } from "react";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import type { TextKey } from "../../base/i18n/lookup";
import { rp } from "../../base/money/format";
import type { MemberBalance } from "../../shop/members/memberBalances";
import type { OngoingPayment } from "./useOngoingPayment";

/**
 * What one tab of the payment screen shows, and what the screen's foot does while the tab is
 * chosen.
 */
export type PayTabView = {
  title: string;
  panel: ReactNode;
  /** Members to choose from, below the panel. Only visible rows are rendered. */
  members?: {
    list: readonly MemberBalance[];
    chosenId: string;
    onChoose: (member: MemberBalance) => void;
    /** A link that shows all members, if the list is shortened; else null. */
    more: ReactNode;
  };
  /** Shown below the panel and its list. */
  hint?: string;
  /** Shown below the amount due: the change to give back, or how much is missing. */
  note?: string;
  pay: { title: string; disabled: boolean; press: () => void };
  /**
   * Adds the entered amount as a part payment, without closing the bill. Omitted if the tab can't
   * do that.
   */
  add?: { disabled: boolean; press: () => void };
};

/**
 * Whether no payment can be made now: one is being made already, or payments are blocked, for
 * example because the last contact with the backend was too long ago.
 */
export const isPaymentDisabled = ({ isBusy, isBlocked }: OngoingPayment) => isBusy || isBlocked;

/**
 * Returns the button that closes a bill with the payments taken so far. null if an amount is still
 * due, or if there was nothing to pay.
 */
export function createCloseButton(
  pay: OngoingPayment,
  t: (key: TextKey) => string,
): Pick<PayTabView, "hint" | "pay"> | null {
  const { due, remaining } = pay.amounts;
  if (due === 0 || remaining > 0) return null;
  return {
    hint: "",
    pay: {
      title: fillPlaceholders(t("pay_cash_go"), { t: rp(due) }),
      disabled: isPaymentDisabled(pay),
      press: () => pay.close({ method: "" }),
    },
  };
}
