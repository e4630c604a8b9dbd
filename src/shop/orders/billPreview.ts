import { readCount, readText } from "../../base/reading";
import { getBranchId, getTerminal } from "../../session/binding";
import { parseCustomerId } from "../members/memberIdentity";
import { type CartLine, itemTotal } from "../sales/cartLine";
import { whatCounts } from "./handOn";
import type { BillCharges, BillPreviewParams, PayParams, PreviewLine } from "./params";

/** An unpaid bill as it is laid out for the guests, and what the next screens get of it. */
export type PreviewBill = {
  lines: readonly CartLine[];
  total: number;
  /** All that was taken off: the discounts of the lines and the voucher's. */
  discount: number;
  charges: BillCharges;
  /** What the guests pay for the delivery. */
  ongkirNet: number;
  voucherCode: string;
  salesNum: string;
  /** The bill as `Pay`, `Receipt` and `Member` are told of it, without its number. */
  handedOn: PayParams;
};

const numberOr = (value: unknown, otherwise: number) =>
  Number.isFinite(value) ? Number(value) : otherwise;

export function readPreview(params: BillPreviewParams): PreviewBill {
  const { mode, table, customer, memberId, memberPoin } = params;
  const lines = (params.items ?? []).map(toLine);
  const held = typeof params.voucher === "object" && params.voucher ? params.voucher : undefined;
  const heldCode = held ? held.code : readText(params.voucher);
  const voucherCode = readText(params.voucherCode ?? heldCode);
  const discount = numberOr(params.discount, held?.amount ?? 0);
  const service = numberOr(params.service ?? params.serviceTotal, 0);
  const ongkir = numberOr(params.ongkir, 0);
  const ongkirCut = readCount(params.ongkirCut);
  const charges = whatCounts({
    service,
    tax: numberOr(params.tax ?? params.vatTotal, 0),
    feeQEL: numberOr(params.feeQEL, 0),
    packaging: readCount(params.packaging),
    rounding: numberOr(params.rounding, 0),
  });
  const subtotal = numberOr(params.subtotal, sumOf(lines));
  const total = numberOr(params.total, subtotal - discount + service + ongkir);
  const customerId = parseCustomerId(params.customerId);
  const voucher = { code: voucherCode, amount: discount, ...(held?.kind && { kind: held.kind }) };
  return {
    lines,
    total,
    discount,
    charges,
    voucherCode,
    ongkirNet: Math.max(0, ongkir - ongkirCut),
    salesNum: readText(params.salesNum).trim(),
    handedOn: {
      total,
      items: lines,
      discount,
      ...(voucherCode && { voucher, voucherCode }),
      ...whatCounts({ mode, table, customer, memberId }),
      ...(customerId && { customerId }),
      ...(memberPoin !== undefined && { memberPoin }),
      ...whatCounts({ ongkir, ongkirCut }),
      ...charges,
    },
  };
}

export function sumOf(lines: readonly CartLine[]): number {
  return lines.reduce((sum, line) => sum + itemTotal(line), 0);
}

/** What the guests read as discount: the lines above it are shown without their own. */
export function discountBelow({ lines, discount }: PreviewBill): number {
  return Math.max(0, discount - lines.reduce((sum, line) => sum + (line.discount ?? 0), 0));
}

/** The kitchen's notes go along: from here too the bill is paid and cooked. */
function toLine(line: PreviewLine): CartLine {
  const { name, qty, modifiers, discount, note, station } = line;
  return {
    id: line.id || name,
    name,
    qty,
    basePrice: line.basePrice ?? line.price ?? 0,
    ...(modifiers && { modifiers }),
    ...whatCounts({ discount, note, station }),
  };
}

/** The name above the bill. */
export function shopLine(shopName: string | undefined): string {
  const name = getTerminal().branchName.trim();
  const id = getBranchId();
  return shopName || [name, id].filter(Boolean).join(" - ") || "-";
}
