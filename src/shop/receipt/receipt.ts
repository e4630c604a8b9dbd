import { getLang } from "../../base/i18n/language";
import { readCount, readName } from "../../base/reading";
import { fmtDateInTz, fmtTimeInTz } from "../../base/time/format";
import { getTerminal } from "../../session/binding";
import { getSession } from "../../session/session";
import type { PaymentParts, ReceiptParams } from "../orders/params";
import { itemTotal } from "../sales/cartLine";
import { buildSaleQrPayload } from "../sales/ids";
import { movesCash } from "../sales/isCash";
import { type ReceiptCharges, receiptCharges, sumOfReceiptCharges } from "./charges";
import type { ReceiptPrefs } from "./receiptPrefs";

type Line = { name: string; qty: number; amount: number };

/**
 * Everything that a receipt says. The screen, the message and the printed receipt only arrange it.
 * Texts may be empty.
 */
export type Receipt = {
  no: string;
  /** The sales mode as the bill has it. `shownMode`: its name for guests. */
  mode: string;
  shownMode: string;
  shopName: string;
  shopAddr: string;
  /** The cashier's name, with the table or the guest's name. */
  cashier: string;
  date: string;
  time: string;
  isUnpaid: boolean;
  isVoided: boolean;
  lines: (Line & {
    id: string;
    /**
     * The extras. The line's `amount` already contains their price, and `discount` is already
     * subtracted from it.
     */
    modifiers: { name: string; amount: number }[];
    discount: number;
  })[];
  subtotal: number;
  charges: ReceiptCharges;
  total: number;
  method: string;
  /**
   * The payments by method, without those in `shares`. Without a list of payments, `method` counts
   * for the whole total.
   */
  payments: PaymentParts;
  /**
   * What is still due after the listed payments. 0 if money is given back, and without a list of
   * payments, even if nobody has paid.
   */
  rest: number;
  /**
   * The cash that was handed over, and the change. Null, for example, if the last payment was by
   * card.
   */
  cash: { received: number; change: number } | null;
  /** What was refunded, by method. */
  refunds: PaymentParts;
  isCashSale: boolean;
  /**
   * What one of several guests has just paid, by method. Empty on any receipt that isn't made right
   * after such a payment.
   */
  shares: PaymentParts;
  approval: string;
  cardTerminal: string;
  member: string;
  voided: { lines: Line[]; total: number; reason: string } | null;
  /** The text in the QR code of the printed receipt. */
  qr: string;
  /**
   * The merchant's text at the end of a receipt. Missing if none is set or if the merchant has
   * switched it off: the printed receipt then ends with a built-in thank-you.
   */
  footer?: string;
};

/**
 * Makes the receipt of a bill. Dated with the time of the sale (`soldAt`) if known, else with
 * `now`.
 */
export function makeReceipt(
  params: ReceiptParams,
  prefs: ReceiptPrefs,
  now: Date = new Date(),
): Receipt {
  const at = params.soldAt ? new Date(params.soldAt) : now;
  const { no = "", mode = "", method = "", items = [], voidLines = [], paidWith } = params;
  const { refunds = [] } = params;
  const charges = receiptCharges({ ...params, tax: prefs.showTax ? params.tax : 0 });
  const gross = items.reduce((sum, line) => sum + itemTotal(line), 0);
  const { discount = 0, ongkir = 0, ongkirCut = 0 } = charges;
  // A receipt that only has voided dishes is about money that is given back, so its total is
  // negative.
  const sign = voidLines.length > 0 && items.length === 0 ? -1 : 1;
  const total = sign * (params.total ?? gross - discount - ongkirCut + ongkir);
  const isVoided = params.voided === true;
  const clientId = params.clientId?.trim();
  const voided = voidLines.map(({ name, qty, price }) => ({ name, qty, amount: qty * price }));
  const isCashSale = movesCash(params);
  const share = readCount(params.splitPaid?.amount);
  return {
    no,
    mode,
    shownMode: mode === "QEL Order" ? "Tamboru Order" : mode,
    // A record that an older version of the app has stored may have no name.
    shopName: params.shopName ?? getTerminal().branchName ?? "Tamboru",
    shopAddr: params.shopAddr ?? "",
    cashier: formatCashier(params),
    date: fmtDateInTz(at, getLang()),
    time: fmtTimeInTz(at),
    isUnpaid: params.unpaid === true,
    isVoided,
    lines: items.map((line) => ({
      id: line.id,
      name: line.name,
      qty: line.qty,
      amount: itemTotal(line),
      modifiers: (line.modifiers ?? []).map(({ name, price }) => ({
        name,
        amount: price * line.qty,
      })),
      discount: line.discount ?? 0,
    })),
    subtotal:
      items.length > 0 ? gross : sign * Math.max(0, sign * total - sumOfReceiptCharges(charges)),
    charges,
    total,
    method,
    payments: paidWith ?? (method ? [{ method, amount: total }] : []),
    rest:
      paidWith && total > 0
        ? Math.max(0, total - share - sumAmounts(paidWith) + sumAmounts(refunds))
        : 0,
    cash: isCashSale && params.cash ? { received: params.cash, change: params.change ?? 0 } : null,
    refunds,
    isCashSale,
    shares: paidShareParts(params),
    approval: addLastDigits(params.approvalCode, params.cardLast4),
    cardTerminal: joinNames(params.bank, params.terminal),
    member: readName(params.memberLine),
    voided:
      voided.length > 0
        ? {
            lines: voided,
            total: voided.reduce((sum, { amount }) => sum + amount, 0),
            reason: params.reason ?? "",
          }
        : null,
    qr:
      prefs.showQris && !isVoided && clientId && no ? buildSaleQrPayload(clientId, no, total) : "",
    footer: params.footer ?? ((prefs.showFooter && prefs.footerText) || undefined),
  };
}

export function paidShareParts({ splitPaid }: Pick<ReceiptParams, "splitPaid">): PaymentParts {
  const amount = readCount(splitPaid?.amount);
  if (amount === 0) return [];
  return splitPaid?.ways ?? [{ amount, method: splitPaid?.method ?? "" }];
}

const sumAmounts = (parts: readonly { amount: number }[]) =>
  parts.reduce((sum, { amount }) => sum + amount, 0);

const joinNames = (...parts: (string | undefined)[]) =>
  parts.map(readName).filter(Boolean).join(" · ");

function formatCashier({ cashier, table, customer }: ReceiptParams): string {
  const session = getSession();
  return joinNames(cashier ?? session?.name ?? session?.username, table ?? customer);
}

function addLastDigits(code = "", lastDigits = ""): string {
  return code && lastDigits ? `${code} ••${lastDigits}` : code;
}
