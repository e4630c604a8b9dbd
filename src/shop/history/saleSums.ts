import { withoutEmptyFields } from "../../base/withoutEmptyFields";
import { type ReceiptCharges, sumOfReceiptCharges } from "../receipt/charges";
import { findDiscountAndOther } from "../receipt/storedReceipt";
import type { HistoryLine, HistoryTxn } from "./historyTxn";

export const lineAmount = ({ amount, qty, price }: HistoryLine) => amount ?? qty * price;

/**
 * Calculates the subtotal and the charges that lead from the dishes to the total. If these don't
 * add up, the difference is added to the discount or listed as `other`. For a void sale, only
 * `takenBack` is returned as a charge: the price of its dishes. It is missing if the sale still has
 * a total.
 */
export function saleSums(sale: HistoryTxn): { subtotal: number; charges: ReceiptCharges } {
  const { items, total, charges = { discount: sale.discount } } = sale;
  const gross = items.reduce((sum, line) => sum + lineAmount(line), 0);
  if (sale.status === "Void") {
    const subtotal = items.length > 0 ? gross : sale.subtotal;
    return { subtotal, charges: withoutEmptyFields({ takenBack: total === 0 ? subtotal : 0 }) };
  }
  const added = sumOfReceiptCharges(charges);
  const subtotal = items.length > 0 ? gross : total - added;
  const rest = findDiscountAndOther(total, subtotal + added, charges.discount);
  return { subtotal, charges: withoutEmptyFields({ ...charges, ...rest }) };
}
