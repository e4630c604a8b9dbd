import { customerIdFromLocalKey, parseCustomerId } from "../members/memberIdentity";
import type { GuestFields, Guests } from "../sales/guestsAndCharges";

type Payer = Pick<GuestFields, "memberId" | "customerId">;

/**
 * Adds to the guests the member to whom the sale belongs. This is the member on the bill, even if
 * another member's deposit pays. If the bill has none, it is the first member among the payments.
 */
export function withSaleMember(guests: Guests, tenders: readonly Payer[]): Guests {
  const isMember = ({ memberId, customerId }: Payer) => Boolean(memberId || customerId);
  const { customerId, ...guest } = guests;
  const memberOnBill = { memberId: guests.memberId, ...(customerId && { customerId }) };
  const member = [memberOnBill, ...tenders].find(isMember);
  const memberId = member?.memberId ?? "";
  return {
    ...guest,
    memberId,
    customerId: parseCustomerId(member?.customerId) ?? customerIdFromLocalKey(memberId),
  };
}
