import { whatCounts } from "../../base/whatCounts";
import { getBranchId, getTerminal } from "../../session/binding";
import type { BillPreviewParams, PreviewLine } from "../orders/params";
import { type CartLine, itemTotal } from "../sales/cartLine";
import { type PayBill, readPayBill } from "./payBill";

const numberOr = (value: unknown, otherwise: number) =>
  Number.isFinite(value) ? Number(value) : otherwise;

/** An unpaid bill as it is laid out for the guests. Older senders call some of it by other names. */
export function readPreview(params: BillPreviewParams): PayBill {
  const { voucher, service, serviceTotal, tax, vatTotal, ...known } = params;
  const items = (params.items ?? []).map(toLine);
  const bill = readPayBill({
    ...known,
    items,
    discount: numberOr(params.discount, typeof voucher === "object" ? (voucher?.amount ?? 0) : 0),
    service: service ?? serviceTotal,
    tax: tax ?? vatTotal,
    ...(voucher && { voucher }),
  });
  const subtotal = numberOr(params.subtotal, sumOf(items));
  const { service: added } = bill.charges;
  const total = numberOr(params.total, subtotal - bill.discount + added + bill.delivery.ongkir);
  return { ...bill, total };
}

export function sumOf(lines: readonly CartLine[]): number {
  return lines.reduce((sum, line) => sum + itemTotal(line), 0);
}

/** What the guests read as discount: the lines above it are shown without their own. */
export function discountBelow({ items, discount }: PayBill): number {
  return Math.max(0, discount - items.reduce((sum, line) => sum + (line.discount ?? 0), 0));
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
  const id = getTerminal().branchId.trim() || getBranchId();
  return shopName || [name, id].filter(Boolean).join(" - ") || "-";
}
