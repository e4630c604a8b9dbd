import { customerIdFromLocalKey } from "../../shop/members/memberIdentity";
import type { MemberEntry } from "../../shop/members/memberList";
import type { MemberParams, TopupDepositParams } from "../../shop/orders/params";
import { openRoute } from "../navigation";

/** Whether the member screen was opened to choose a member for a bill. */
export function isForBill({ from, returnTo, items, total }: MemberParams): boolean {
  return Boolean(from || returnTo || items || total !== undefined);
}

/**
 * Puts the member on the bill and goes back to the screen that needed a member. If the member
 * screen wasn't opened for a bill, the member is put on the open bill of the cashier screen.
 */
export function applyMember(params: MemberParams, member: MemberEntry, customerId: number): void {
  const { from, returnTo, saldoBaru, topupNominal, ...bill } = params;
  const { id: memberId, nama, saldo, poin: memberPoin } = member;
  const snapshot = { memberId, nama, saldo, customerId, memberPoin };
  if (!isForBill(params)) openRoute("Cashier", snapshot);
  else openRoute(returnTo || from || "BillPreview", { ...bill, ...snapshot });
}

/**
 * Like `applyMember`, for a member whose code was scanned. Only the member's id is known then.
 * `params` must be for a bill.
 */
export function applyScannedMember(params: MemberParams, memberId: string): void {
  const {
    from,
    returnTo,
    saldoBaru,
    topupNominal,
    customerId: former,
    memberPoin,
    ...bill
  } = params;
  const customerId = customerIdFromLocalKey(memberId);
  const scanned = { memberId, ...(customerId && { customerId }) };
  openRoute(returnTo || from || "BillPreview", { ...bill, ...scanned });
}

/**
 * Opens the full top-up form. It gets the parameters of the member screen and passes them back,
 * together with the amount.
 */
export function openTopUpForm(params: MemberParams, member: MemberEntry): void {
  const { saldoBaru, topupNominal, ...bill } = params;
  const { id: memberId, nama, saldo } = member;
  openRoute("TopupDeposit", { ...bill, memberId, nama, saldo });
}

export function returnFromTopUp(
  params: TopupDepositParams,
  paidIn: Required<Pick<MemberParams, "memberId" | "saldoBaru" | "topupNominal">>,
): void {
  const { nama, saldo, ...bill } = params;
  openRoute("Member", { ...bill, ...paidIn });
}
