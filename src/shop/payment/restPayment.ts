import { readCount, readText } from "../../base/reading";
import { whatCounts } from "../../base/whatCounts";
import { parseCustomerId } from "../members/memberIdentity";
import type { EarlierTender } from "../orders/params";
import type { SalePaymentEntry } from "../sales/saleInput";
import { withMember } from "./billMember";
import type { PayBill } from "./payBill";
import type { Payment } from "./payment";

type ClosingTender = { method: string; approvalCode?: string };

/** The rest of a bill was paid on a screen of its own: with what was taken before, that is all of it. */
export function restPayment(
  bill: PayBill,
  earlier: readonly EarlierTender[],
  clientId: string,
  closing: ClosingTender,
): Payment {
  const before = earlier.map(toEntry).filter(({ amount }) => amount > 0);
  const grandTotal = before.reduce((sum, { amount }) => sum + amount, bill.total);
  const { guests, delivery, discount, voucher, tip } = bill;
  return {
    // It was opened with the rest alone.
    bill: { ...bill, total: grandTotal },
    payments: [...before, { ...closing, amount: bill.total }],
    method: closing.method,
    grandTotal,
    clientId,
    guests: withMember(guests, earlier),
    delivery,
    discount,
    ...whatCounts({ tip, voucherCode: voucher?.code }),
  };
}

function toEntry(tender: EarlierTender): SalePaymentEntry {
  const { approvalCode, voucherCode, memberId } = tender;
  return {
    method: readText(tender.method) || "split",
    amount: readCount(tender.amount),
    ...whatCounts({ approvalCode, voucherCode, memberId }),
    ...whatCounts({ customerId: parseCustomerId(tender.customerId) ?? undefined }),
  };
}
