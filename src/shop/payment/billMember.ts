import { customerIdFromLocalKey, parseCustomerId } from "../members/memberIdentity";

type Payer = { memberId?: string; customerId?: number | string | null };

/**
 * Whose sale it is: that of the bill's own member, also when somebody else's deposit pays. Without one, it
 * belongs to the first who pays from a deposit.
 */
export function billMember(bill: Payer, tenders: readonly Payer[]) {
  const member = [bill, ...tenders].find((payer) => payer.memberId || payer.customerId);
  const { memberId = "", customerId } = member ?? {};
  return { memberId, customerId: parseCustomerId(customerId) ?? customerIdFromLocalKey(memberId) };
}
