import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { tr } from "../../base/i18n/lookup";
import { rp } from "../../base/money/format";
import type { PaymentParts } from "../orders/params";
import type { ServiceConfig } from "../sales/billSettings";
import { methodLabel } from "../sales/methodLabel";
import { paymentPartLabel, refundLabelBelowPayments } from "../voids/refunds";
import {
  type ChargeRow,
  chargeRows,
  LOWER_RECEIPT_CHARGES,
  UPPER_RECEIPT_CHARGES,
} from "./charges";
import type { Receipt } from "./receipt";

/**
 * The charges in the upper part of the message. Here the tip comes after the fees, not before them
 * as on the screen.
 */
const UPPER_MESSAGE_CHARGES = UPPER_RECEIPT_CHARGES.filter((name) => name !== "tip").flatMap(
  (name) => (name === "tax" ? (["tip", name] as const) : name),
);

export function toReceiptMessage(receipt: Receipt, service: ServiceConfig): string {
  const { approval, member, cash, voided } = receipt;
  const total = formatSignedMoney(receipt.total);
  const rows: (ChargeRow | false)[] = [
    { label: tr("c_subtotal"), amount: formatSignedMoney(receipt.subtotal) },
    ...chargeRows(receipt, service, UPPER_MESSAGE_CHARGES),
    approval !== "" && { label: tr("rc_approval"), amount: approval },
    member !== "" && { label: tr("mem_title"), amount: member },
    ...chargeRows(receipt, service, LOWER_RECEIPT_CHARGES),
    { label: tr("c_total").toUpperCase(), amount: total },
    ...receipt.payments.map((paid) => {
      return { label: paymentPartLabel(paid, tr), amount: formatSignedMoney(paid.amount) };
    }),
    ...shareRows(receipt.shares),
    receipt.rest > 0 && { label: tr("suc_remain"), amount: rp(receipt.rest) },
    cash !== null && { label: tr("rc_cashin"), amount: rp(cash.received) },
    cash !== null && { label: tr("rc_change"), amount: rp(cash.change) },
    ...receipt.refunds.map((way) => {
      return { label: refundLabelBelowPayments(way, tr), amount: formatSignedMoney(-way.amount) };
    }),
  ];
  const lines = [
    receipt.isUnpaid && `** ${tr("rc_unpaid")} **`,
    `${receipt.shopName} - Struk ${receipt.no} - ${receipt.mode}`,
    `${receipt.date} ${receipt.time}`,
    ...receipt.lines.flatMap(({ name, qty, amount, modifiers, discount }) => [
      `${qty}x ${name} - ${rp(amount)}`,
      ...modifiers.map((modifier) => ` + ${modifier.name} ${rp(modifier.amount)}`),
      discount > 0 && ` ${tr("rc_incl_discount")} ${rp(discount)}`,
    ]),
    ...rows.map((row) => row && `${row.label}: ${row.amount}`),
    ...(voided
      ? [
          `${tr("rc_void_title")}:`,
          ...voided.lines.map(({ name, qty, amount }) => `${qty}x ${name} -${rp(amount)}`),
          voided.reason && `${tr("rc_void_reason")}: ${voided.reason}`,
        ]
      : []),
    receipt.footer,
  ];
  return lines.filter(Boolean).join("\n");
}

/** An amount with its sign before the currency: "-Rp 5.000". */
export const formatSignedMoney = (amount: number) => (amount < 0 ? `-${rp(-amount)}` : rp(amount));

/** The rows with what one of several guests has paid. */
export function shareRows(shares: PaymentParts): ChargeRow[] {
  return shares.map(({ amount, method }) => {
    const way = method && ` (${methodLabel(method, tr)})`;
    return { label: fillPlaceholders(tr("suc_paid"), { m: way }), amount: rp(amount) };
  });
}
