import type { Statements } from "../../base/db/database";
import { readCount } from "../../base/reading";
import type { AppliedVoucher } from "../vouchers/appliedVoucher";
import { type CartLine, lineSubtotal } from "./cartLine";
import { chargesOfSale, sumOfCharges, type TypedFees } from "./guestsAndCharges";
import { readSoldLines, readStoredSale } from "./storedOrder";

/**
 * The voucher and the typed fees of an order. They belong to the order as a whole, not to a line.
 */
export type VoucherAndFees = TypedFees & { voucher: AppliedVoucher | null };

/**
 * The part of an order that is stored as a sale since its guests began to pay. Dishes that they
 * ordered later aren't in it. `putOn`: the voucher and typed fees that belong to this part.
 */
export type PartlyPaidOrder = { lines: readonly CartLine[]; putOn: VoucherAndFees };

export async function readPartlyPaidOrder(
  salesNum: string,
  on: Statements,
): Promise<PartlyPaidOrder> {
  const lines = (await readSoldLines(salesNum, on)).map(({ line }) => line);
  return { lines, putOn: await readSoldVoucherAndFees(salesNum, on) };
}

export const readVoucherAndFees = ({
  voucher,
  ongkir = 0,
}: Partial<VoucherAndFees>): VoucherAndFees => {
  return { voucher: voucher ?? null, ongkir };
};

/**
 * The voucher and typed fees that the order had when its guests began to pay. The saved bill may
 * have others by now.
 */
export async function readSoldVoucherAndFees(
  salesNum: string,
  on: Statements,
): Promise<VoucherAndFees> {
  const sale = await readStoredSale(salesNum, on);
  const { voucherCode: code, ongkir = 0, ongkirCut = 0, tipTotal = 0, items = [] } = sale;
  const readVoucher = (): AppliedVoucher | null => {
    if (!code) return null;
    if (ongkirCut > 0) return { code, amount: ongkirCut, kind: "Ongkir" };
    // The discount in the sale's header can't be used: it no longer fits after a dish was voided or
    // moved.
    const dishes = items.reduce((sum, line) => sum + lineSubtotal(line), 0);
    const worth = dishes + sumOfCharges(chargesOfSale(sale)) + tipTotal + ongkir;
    return { code, amount: readCount(worth - sale.grandTotal) };
  };
  return { voucher: readVoucher(), ongkir };
}

/**
 * Divides the present voucher and typed fees of a partly paid order (`now`). In the result, `sold`
 * is for the dishes that guests have begun to pay, and `added` for those that were ordered later.
 * The parameter `sold` has the voucher and fees at the first payment.
 */
export function divideVoucherAndFees(
  now: VoucherAndFees,
  sold: VoucherAndFees,
): Record<"sold" | "added", VoucherAndFees> {
  const hasSameVoucher = codeOf(now) === codeOf(sold);
  return {
    sold: hasSameVoucher ? { ...sold, voucher: now.voucher } : sold,
    added: {
      voucher: hasSameVoucher ? null : now.voucher,
      // The cashier types fees for the whole order, so only the difference is added.
      ongkir: Math.max(0, now.ongkir - sold.ongkir),
    },
  };
}

const codeOf = ({ voucher }: VoucherAndFees) => voucher?.code.trim().toUpperCase();
