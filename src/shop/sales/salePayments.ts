import type { Statements } from "../../base/db/database";
import { insertRecords } from "../../base/db/insertRecords";
import { roundHalfUp } from "../../base/rounding";
import { newRowId } from "./ids";
import type { SalePaymentEntry } from "./saleInput";
import { isTurnedDown, type VoucherUse } from "./vouchers";

type PaidSale = { salesNum: string; clientId: string | null; at: string };

/** What was handed over for all the payments together, and given back. */
type Handover = { cash: number; change: number };

/** With a handover, the last payment is the one that closes the bill and gets the change. */
export async function insertPayments(
  payments: readonly SalePaymentEntry[],
  { salesNum, clientId, at }: PaidSale,
  vouchers: readonly VoucherUse[],
  tx: Statements,
  handover?: Handover,
): Promise<void> {
  let before = 0;
  const records = payments.map((payment, index) => {
    const amount = roundHalfUp(payment.amount);
    const closing = index === payments.length - 1 ? handover : undefined;
    const record = {
      id: newRowId(),
      salesNum,
      client_id: clientId,
      paymentMethod: payment.method,
      amount,
      tendered: closing ? Math.max(0, roundHalfUp(closing.cash - before)) : amount,
      changeAmount: closing ? roundHalfUp(closing.change) : 0,
      refNo: refNoOf(payment, vouchers),
      createdAt: at,
    };
    before += amount;
    return record;
  });
  await insertRecords(tx, "tr_salespayment", records);
}

function refNoOf(
  { approvalCode, voucherCode }: SalePaymentEntry,
  vouchers: readonly VoucherUse[],
): string | null {
  if (approvalCode) return approvalCode;
  const code = voucherCode?.trim();
  return code && !isTurnedDown(code, vouchers) ? code : null;
}
