import { readCount, readText } from "../../base/reading";
import { withoutEmptyFields } from "../../base/withoutEmptyFields";
import { parseCustomerId } from "../members/memberIdentity";
import type { EarlierTender } from "../orders/params";
import type { SalePaymentEntry } from "../sales/saleInput";
import type { PayBill } from "./payBill";
import type { Payment } from "./payment";
import { withSaleMember } from "./saleMember";

type ClosingTender = { method: string; approvalCode?: string };

/**
 * Builds the payment when a method with a screen of its own, such as QRIS, has paid the rest of
 * what was due. `earlier`: the amounts that were taken before that screen was opened.
 */
export function buildFinalPayment(
  bill: PayBill,
  earlier: readonly EarlierTender[],
  clientId: string,
  closing: ClosingTender,
): Payment {
  const earlierPayments = earlier.map(toPaymentEntry).filter(({ amount }) => amount > 0);
  const grandTotal = earlierPayments.reduce((sum, { amount }) => sum + amount, bill.total);
  const { guests, delivery, discount, voucher, tip } = bill;
  return {
    // The screen was opened with only the rest as its total.
    bill: { ...bill, total: grandTotal },
    payments: [...earlierPayments, { ...closing, amount: bill.total }],
    method: closing.method,
    grandTotal,
    clientId,
    guests: withSaleMember(guests, earlier),
    delivery,
    discount,
    ...withoutEmptyFields({ tip, voucherCode: voucher?.code }),
  };
}

function toPaymentEntry(tender: EarlierTender): SalePaymentEntry {
  const { approvalCode, voucherCode, memberId } = tender;
  return {
    method: readText(tender.method) || "split",
    amount: readCount(tender.amount),
    ...withoutEmptyFields({ approvalCode, voucherCode, memberId }),
    ...withoutEmptyFields({ customerId: parseCustomerId(tender.customerId) ?? undefined }),
  };
}
