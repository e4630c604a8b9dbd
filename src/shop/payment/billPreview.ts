import { withoutEmptyFields } from "../../base/withoutEmptyFields";
import { getBranchId, getTerminal } from "../../session/binding";
import type { BillPreviewParams, PreviewLine } from "../orders/params";
import { type CartLine, itemTotal } from "../sales/cartLine";
import { type PayBill, readPayBill } from "./payBill";

const numberOr = (value: unknown, otherwise: number) =>
  Number.isFinite(value) ? Number(value) : otherwise;

/**
 * Reads the parameters of the bill's preview. Some amounts can have one of two names, for example
 * `tax` or `vatTotal`.
 */
export function readPreviewedBill(params: BillPreviewParams): PayBill {
  const { voucher, service, serviceTotal, tax, vatTotal, ...otherParams } = params;
  const items = (params.items ?? []).map(toCartLine);
  const bill = readPayBill({
    ...otherParams,
    items,
    discount: numberOr(params.discount, typeof voucher === "object" ? (voucher?.amount ?? 0) : 0),
    service: service ?? serviceTotal,
    tax: tax ?? vatTotal,
    ...(voucher && { voucher }),
  });
  const subtotal = numberOr(params.subtotal, sumOfLines(items));
  const { service: serviceCharge } = bill.charges;
  const total = numberOr(
    params.total,
    subtotal - bill.discount + serviceCharge + bill.delivery.ongkir,
  );
  return { ...bill, total };
}

export function sumOfLines(lines: readonly CartLine[]): number {
  return lines.reduce((sum, line) => sum + itemTotal(line), 0);
}

/**
 * The discount on the whole bill. It doesn't contain the discounts of single lines, because the
 * prices of the lines are shown with those already subtracted.
 */
export function discountOnWholeBill({ items, discount }: PayBill): number {
  return Math.max(0, discount - items.reduce((sum, line) => sum + (line.discount ?? 0), 0));
}

/**
 * Turns a line of the preview into a line of a bill. Keeps the notes for the kitchen, because the
 * bill can be paid from the preview.
 */
function toCartLine(line: PreviewLine): CartLine {
  const { name, qty, modifiers, discount, note, station } = line;
  return {
    id: line.id || name,
    name,
    qty,
    basePrice: line.basePrice ?? line.price ?? 0,
    ...(modifiers && { modifiers }),
    ...withoutEmptyFields({ discount, note, station }),
  };
}

/** The name of the shop at the top of the bill: the given one, or else the branch's name and id. */
export function shopTitle(shopName: string | undefined): string {
  const name = getTerminal().branchName.trim();
  const id = getTerminal().branchId.trim() || getBranchId();
  return shopName || [name, id].filter(Boolean).join(" - ") || "-";
}
