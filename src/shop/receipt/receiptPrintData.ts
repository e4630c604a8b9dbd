import { type TextKey, tr } from "../../base/i18n/lookup";
import { getCachedCurrency } from "../../base/money/currency";
import { roundHalfUp } from "../../base/rounding";
import { withoutEmptyFields } from "../../base/withoutEmptyFields";
import type { ReceiptPrintData } from "../printing/documents";
import type { ServiceConfig } from "../sales/billSettings";
import { methodLabel } from "../sales/methodLabel";
import { paymentPartLabel, refundLabelBelowPayments } from "../voids/refunds";
import { type ChargeName, serviceRowLabel } from "./charges";
import type { Receipt } from "./receipt";

/**
 * A text in Indonesian. Printed receipts have the same words in every branch, whatever the language
 * of the screen is.
 */
const inIndonesian = (key: TextKey) => tr(key, "id");

/**
 * The charges that have a row on printed receipts. `takenBack` has none: the receipt of a void
 * lists its dishes instead.
 */
type PrintedCharges = Pick<ReceiptPrintData, Exclude<ChargeName, "takenBack">>;

/** Turns a receipt into the data for the printer. */
export function toPrintData(receipt: Receipt, service: ServiceConfig): ReceiptPrintData {
  const { no, shownMode, date, time, charges, cash, qr, footer } = receipt;
  const printed: PrintedCharges = charges;
  const { discount, ongkir } = charges;
  const voided = receipt.lines.length === 0 ? receipt.voided : null;
  const returned = (voided?.lines ?? []).map((line) => ({ ...line, amount: -line.amount }));
  const payments = [...receipt.payments, ...receipt.shares].map(({ amount, ...part }) => {
    return { method: paymentPartLabel(part, inIndonesian), amount };
  });
  const isInParts = payments.some(({ amount }) => amount !== receipt.total);
  return {
    ...printed,
    shop: receipt.shopName.toUpperCase(),
    addr: receipt.shopAddr,
    trx: `No: ${no} - ${voided ? "VOID" : shownMode}`,
    cashier: receipt.cashier,
    datetime: `${date} ${time}`,
    ...(receipt.isUnpaid && { unpaid: true }),
    currency: getCachedCurrency().code,
    items: [
      ...receipt.lines.map((line) => ({
        ...toPrintedItem(line),
        ...withoutEmptyFields({ discount: line.discount }),
      })),
      ...returned.map(toPrintedItem),
    ],
    subtotal: roundHalfUp(receipt.subtotal),
    ...(discount && { discount: roundHalfUp(discount) }),
    ...(charges.service && { serviceLabel: serviceRowLabel(receipt, service, inIndonesian) }),
    ...(ongkir && { ongkir: roundHalfUp(ongkir) }),
    total: roundHalfUp(receipt.total),
    method: methodLabel(receipt.method, inIndonesian),
    ...(isInParts && { payments, rest: receipt.rest }),
    ...(cash && { paid: roundHalfUp(cash.received), change: roundHalfUp(cash.change) }),
    refunds: receipt.refunds.map(({ amount, ...part }) => {
      return { label: refundLabelBelowPayments(part, inIndonesian), amount };
    }),
    ...(qr && { qr }),
    ...(footer !== undefined && { footer }),
  };
}

/**
 * A line for the printer, with the price of one piece. That price isn't rounded: the printer
 * multiplies it by `qty`, and must get the price of the line.
 */
const toPrintedItem = ({ name, qty, amount }: { name: string; qty: number; amount: number }) => ({
  name,
  qty,
  price: qty > 0 ? amount / qty : amount,
});
