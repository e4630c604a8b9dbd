import { customerIdFromLocalKey } from "../../shop/members/memberIdentity";
import type { MemberEntry } from "../../shop/members/memberList";
import type { MemberParams, TopupDepositParams } from "../../shop/orders/params";
import { openRoute } from "../navigation";

/** Whether somebody looks a member up for a bill. */
export function isForBill({ from, returnTo, items, total }: MemberParams): boolean {
  return Boolean(from || returnTo || items || total !== undefined);
}

/** Gives the bill back as it came, with its member. A member alone goes to the open order. */
export function applyMember(params: MemberParams, member: MemberEntry, customerId: number): void {
  const { from, returnTo, saldoBaru, topupNominal, ...bill } = params;
  const { id: memberId, nama, saldo, poin: memberPoin } = member;
  const snapshot = { memberId, nama, saldo, customerId, memberPoin };
  if (!isForBill(params)) openRoute("Cashier", snapshot);
  else openRoute(returnTo || from || "BillPreview", { ...bill, ...snapshot });
}

/** As `applyMember`, for somebody of whom only the card's code is known. */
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

/** The full form brings all of it back, with what was paid in. */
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
