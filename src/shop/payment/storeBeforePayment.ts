import { whatCounts } from "../../base/whatCounts";
import { billTitle } from "../orders/handOn";
import { toOrderFields } from "../orders/order";
import { storeBill } from "../orders/storeBill";
import type { AppliedVoucher } from "../vouchers/appliedVoucher";
import type { PayBill } from "./payBill";

/**
 * Stores the order as it is about to be paid, in place of whatever was saved under its number, which it must
 * have: whatever becomes of the payment, the order can be opened again. Rejects when it could not be stored.
 */
export async function storeBeforePayment(bill: PayBill): Promise<void> {
  const { items, mode, guests, delivery, orderTotal, total } = bill;
  const { ongkir, ongkirCut } = delivery;
  await storeBill({
    ...toOrderFields({ ...bill, voucher: voucherToStore(bill), ongkir }),
    title: billTitle(bill, guests.customer),
    mode,
    items,
    total: orderTotal || total,
    isKeptByTill: true,
    ...whatCounts({ ongkirCut }),
  });
}

function voucherToStore(bill: PayBill): AppliedVoucher | null {
  const { orderVoucher, voucher, items } = bill;
  const { ongkirCut } = bill.delivery;
  if (orderVoucher?.code) return orderVoucher;
  if (!voucher?.code) return null;
  const { code } = voucher;
  if (ongkirCut > 0) return { code, amount: ongkirCut, kind: "Ongkir" };
  // The payment counts the discounts of the lines as the voucher's.
  const ownDiscounts = items.reduce((sum, { discount = 0 }) => sum + discount, 0);
  return { code, amount: Math.max(0, voucher.amount - ownDiscounts) };
}
