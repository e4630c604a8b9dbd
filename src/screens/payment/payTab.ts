import type { ReactNode } from "react";
import { fill } from "../../base/i18n/fill";
import type { TextKey } from "../../base/i18n/lookup";
import { rp } from "../../base/money/format";
import type { DepositMember } from "../../shop/members/depositMembers";
import type { Pay } from "./usePay";

/** What one way to pay shows, and what the foot of the screen does while it is chosen. */
export type PayTabView = {
  title: string;
  panel: ReactNode;
  /** A long list below the panel, of which only what is seen is drawn. */
  members?: {
    list: readonly DepositMember[];
    chosenId: string;
    onChoose: (member: DepositMember) => void;
    /** Where other ways to pay stand below the list: the way to all of it. */
    more: ReactNode;
  };
  /** Stands below the panel and its list. */
  hint?: string;
  /** A line about what is left to pay. */
  note?: string;
  pay: { title: string; disabled: boolean; press: () => void };
  /** Takes the amount without closing the bill. */
  add?: { disabled: boolean; press: () => void };
};

/** Nothing is left to be paid on this device now. */
export const isStopped = ({ isBusy, isBlocked }: Pay) => isBusy || isBlocked;

/** Where all of it has been taken already, any tab closes the bill with that; null while something is owed. */
export function closeTaken(
  pay: Pay,
  t: (key: TextKey) => string,
): Pick<PayTabView, "hint" | "pay"> | null {
  const { due, remaining } = pay.amounts;
  if (due === 0 || remaining > 0) return null;
  return {
    hint: "",
    pay: {
      title: fill(t("pay_cash_go"), { t: rp(due) }),
      disabled: isStopped(pay),
      press: () => pay.close({ method: "" }),
    },
  };
}
