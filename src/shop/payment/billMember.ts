import { customerIdFromLocalKey, parseCustomerId } from "../members/memberIdentity";
import type { GuestFields, Guests } from "../sales/billRecords";

type Payer = Pick<GuestFields, "memberId" | "customerId">;

/**
 * Whose sale it is: that of the bill's own member, also when somebody else's deposit pays. Without one, it
 * belongs to the first who pays from a deposit.
 */
export function withMember(guests: Guests, tenders: readonly Payer[]): Guests {
  const isMember = ({ memberId, customerId }: Payer) => Boolean(memberId || customerId);
  const { customerId, ...guest } = guests;
  const own = { memberId: guests.memberId, ...(customerId && { customerId }) };
  const member = [own, ...tenders].find(isMember);
  const memberId = member?.memberId ?? "";
  return {
    ...guest,
    memberId,
    customerId: parseCustomerId(member?.customerId) ?? customerIdFromLocalKey(memberId),
  };
}
