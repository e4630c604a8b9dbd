import { useCallback } from "react";
import { findMemberNames, guestNameOf } from "../../shop/members/memberNames";
import type { Guests } from "../../shop/sales/guestsAndCharges";
import { useFreshData } from "../../ui/useFreshData";

/**
 * The name of the order's member and the typed name of its guests. Until the member's name is
 * known, their id is shown. Empty if the order has neither.
 */
export function useGuestLabel(guests: Guests): string {
  const { memberId } = guests;
  const load = useCallback(() => findMemberNames([memberId]), [memberId]);
  const { data } = useFreshData(load);
  return guestNameOf(guests, data ?? new Map());
}
