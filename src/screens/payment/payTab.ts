import type { ReactNode } from "react";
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
