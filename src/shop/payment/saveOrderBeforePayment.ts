import { withoutEmptyFields } from "../../base/withoutEmptyFields";
import { billTitle } from "../orders/billParams";
import { toOrderFields } from "../orders/order";
import { storeBill } from "../orders/storeBill";
import type { TypedFees } from "../sales/guestsAndCharges";
import type { AppliedVoucher } from "../vouchers/appliedVoucher";
import type { PayBill } from "./payBill";

/**
 * Saves an order that is being paid, so that it can be opened again if the payment fails or covers
 * only a part. The order must have a number: what was saved under that number is replaced. Rejects
 * if the order couldn't be saved.
 */
export async function saveOrderBeforePayment(bill: PayBill): Promise<void> {
  const { items, mode, guests, delivery, orderTotal, total } = bill;
  const { ongkir, ongkirCut } = delivery;
  // The fees of the whole order. `delivery` has them even if the bill is a share. A typed fee among
  // the `charges` must be read from `orderCharges` then, because `charges` only has the share's
  // part.
  const typedFees: TypedFees = { ongkir };
  await storeBill({
    ...toOrderFields({ ...bill, ...typedFees, voucher: voucherToStore(bill) }),
    title: billTitle(bill, guests.customer),
    mode,
    items,
    total: orderTotal || total,
    isKeptByTill: true,
    ...withoutEmptyFields({ ongkirCut }),
  });
}

function voucherToStore(bill: PayBill): AppliedVoucher | null {
  const { orderVoucher, voucher, items } = bill;
  const { ongkirCut } = bill.delivery;
  if (orderVoucher?.code) return orderVoucher;
  if (!voucher?.code) return null;
  const { code } = voucher;
  if (ongkirCut > 0) return { code, amount: ongkirCut, kind: "Ongkir" };
  // `voucher.amount` also contains the discounts of the lines.
  const ownDiscounts = items.reduce((sum, { discount = 0 }) => sum + discount, 0);
  return { code, amount: Math.max(0, voucher.amount - ownDiscounts) };
}
