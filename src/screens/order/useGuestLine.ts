import { useCallback } from "react";
import { findMemberNames, guestLine } from "../../shop/members/memberNames";
import type { Guests } from "../../shop/sales/billRecords";
import { useFreshData } from "../../ui/useFreshData";

/** Whom the order names; empty where nobody is known. */
export function useGuestLine(guests: Guests): string {
  const { memberId } = guests;
  const load = useCallback(() => findMemberNames([memberId]), [memberId]);
  const { data } = useFreshData(load);
  return guestLine(guests, data ?? new Map());
}
