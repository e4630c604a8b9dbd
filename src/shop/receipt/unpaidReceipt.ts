import { getDb } from "../../base/db/database";
import { logAndReturn } from "../../base/failures";
import { readWhole } from "../../base/reading";
import { billTotals, divideOrderAtFirstPayment, isSaleTotalValid } from "../orders/billTotals";
import type { Order, PricedOrder } from "../orders/order";
import type { ReceiptParams } from "../orders/params";
import { getTillSettings } from "../orders/tillSettings";
import { readCharges, readDelivery } from "../sales/guestsAndCharges";
import { sumByMethod } from "../sales/paidWith";
import { listPayments } from "../sales/salePayments";
import { findOpenSale } from "../sales/storedSales";
import { chargesOf } from "../sales/totals";
import { readStoredReceipt } from "./storedReceipt";

/** Resets the amounts of the receipt, so that those of the stored sale replace them. */
const NO_AMOUNTS = { discount: 0, voucherCode: "", ...readCharges({}), ...readDelivery({}) };

/**
 * Adds to the receipt of an unpaid bill what guests have already paid. If the total of the stored
 * sale is still right for the bill, the receipt also gets the sale's dishes and amounts, together
 * with the dishes that were ordered later. Otherwise its dishes and amounts stay as they are.
 * Returns the receipt unchanged if there is no open sale, or if it can't be read.
 */
export async function withPaidAmounts(
  receipt: ReceiptParams,
  order: PricedOrder & Pick<Order, "salesNum">,
): Promise<ReceiptParams> {
  const { salesNum } = order;
  if (salesNum === "") return receipt;
  const read = async () => {
    const sale = await findOpenSale(salesNum);
    if (!sale) return receipt;
    const payments = sale.paid > 0 ? sumByMethod(await listPayments(salesNum, getDb())) : [];
    const collected = payments.length > 0 ? { paidWith: payments } : {};
    const stored = isSaleTotalValid(sale, order) ? await readStoredReceipt(salesNum) : null;
    if (!stored) return { ...receipt, ...collected };
    // Leaves out the sale's client id, so that the receipt gets no QR code. Otherwise the unpaid
    // bill would look like a paid sale when the code is scanned.
    const { clientId, ...sold } = stored;
    const receiptOfSale = { ...receipt, ...NO_AMOUNTS, ...sold, ...collected };
    const added = sale.sold && divideOrderAtFirstPayment(order, sale.sold).added;
    return added?.lines.length ? addLaterDishes(receiptOfSale, added) : receiptOfSale;
  };
  return read().catch(logAndReturn("read the payments of a bill", receipt));
}

/**
 * Adds the dishes that were ordered later, so that the guests see all that is due on one receipt.
 */
function addLaterDishes(receiptOfSale: ReceiptParams, added: PricedOrder): ReceiptParams {
  const totals = billTotals(added, getTillSettings());
  const { total, discountTotal, voucherAmt, ongkirCut } = totals;
  const discount = discountTotal + voucherAmt;
  const addedAmounts = { total, discount, ongkirCut, ongkir: added.ongkir, ...chargesOf(totals) };
  const sums = Object.entries(addedAmounts).map(([name, amount]) => {
    return [name, readWhole(receiptOfSale[name as keyof typeof addedAmounts]) + amount];
  });
  return {
    ...receiptOfSale,
    ...Object.fromEntries(sums),
    items: [...(receiptOfSale.items ?? []), ...added.lines],
  };
}
