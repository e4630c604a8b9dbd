import { getLang } from "../../base/i18n/language";
import { readCount, readName } from "../../base/reading";
import { fmtDateInTz, fmtTimeInTz } from "../../base/time/format";
import { getTerminal } from "../../session/binding";
import { getSession } from "../../session/session";
import type { PaidInParts, ReceiptParams } from "../orders/params";
import { itemTotal } from "../sales/cartLine";
import { buildSaleQrPayload } from "../sales/ids";
import { movesCash } from "../sales/isCash";
import { addedBy, type ReceiptCharges, receiptCharges } from "./charges";
import type { ReceiptPrefs } from "./receiptPrefs";

type Line = { name: string; qty: number; amount: number };

/** Everything that a receipt says, before it is laid out. Texts may be empty. */
export type Receipt = {
  no: string;
  /** As the bill has it, and as guests know it. */
  mode: string;
  shownMode: string;
  shopName: string;
  shopAddr: string;
  /** Who has sold, and to which table or whom. */
  cashier: string;
  date: string;
  time: string;
  isUnpaid: boolean;
  isVoided: boolean;
  lines: (Line & {
    id: string;
    /** Both are contained in the amount. */
    modifiers: { name: string; amount: number }[];
    discount: number;
  })[];
  subtotal: number;
  charges: ReceiptCharges;
  total: number;
  method: string;
  /** Each way to pay with what it has paid, `shares` aside; of an unpaid bill, the way that is meant. */
  payments: PaidInParts;
  /** What later guests still have to pay. */
  rest: number;
  /** Only where cash was handed over. */
  cash: { received: number; change: number } | null;
  /** What was given back later. */
  refunds: PaidInParts;
  isCashSale: boolean;
  /** What one of several guests has paid now, by each way; else empty. */
  shares: PaidInParts;
  approval: string;
  cardTerminal: string;
  member: string;
  voided: { lines: Line[]; total: number; reason: string } | null;
  /** For the QR code on paper. */
  qr: string;
  /** Absent where the merchant has none; paper then says thanks by itself. */
  footer?: string;
};

/** A sale that is printed again has its own time, all else that at which somebody looks at it. */
export function readReceipt(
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
  // A paper about voided dishes alone hands money back.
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
    // The record of an older version may lack the name.
    shopName: params.shopName ?? getTerminal().branchName ?? "Tamboru",
    shopAddr: params.shopAddr ?? "",
    cashier: cashierLine(params),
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
    subtotal: items.length > 0 ? gross : sign * Math.max(0, sign * total - addedBy(charges)),
    charges,
    total,
    method,
    payments: paidWith ?? (method ? [{ method, amount: total }] : []),
    rest: paidWith ? Math.max(0, total - share - sumOf(paidWith) + sumOf(refunds)) : 0,
    cash: isCashSale && params.cash ? { received: params.cash, change: params.change ?? 0 } : null,
    refunds,
    isCashSale,
    shares: shareParts(params),
    approval: withDigits(params.approvalCode, params.cardLast4),
    cardTerminal: joined(params.bank, params.terminal),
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

export function shareParts({ splitPaid }: Pick<ReceiptParams, "splitPaid">): PaidInParts {
  const amount = readCount(splitPaid?.amount);
  if (amount === 0) return [];
  return splitPaid?.ways ?? [{ amount, method: splitPaid?.method ?? "" }];
}

const sumOf = (parts: readonly { amount: number }[]) =>
  parts.reduce((sum, { amount }) => sum + amount, 0);

const joined = (...parts: (string | undefined)[]) =>
  parts.map(readName).filter(Boolean).join(" · ");

function cashierLine({ cashier, table, customer }: ReceiptParams): string {
  const session = getSession();
  return joined(cashier ?? session?.name ?? session?.username, table ?? customer);
}

function withDigits(code = "", lastDigits = ""): string {
  return code && lastDigits ? `${code} ••${lastDigits}` : code;
}
