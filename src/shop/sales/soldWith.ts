import type { Statements } from "../../base/db/database";
import { readCount } from "../../base/reading";
import type { AppliedVoucher } from "../vouchers/appliedVoucher";
import { chargesOfSale, sumOfCharges } from "./billRecords";
import { type CartLine, lineSubtotal } from "./cartLine";
import { readSoldLines, readStoredSale } from "./storedOrder";

/** What is put on an order as a whole. */
export type PutOn = { voucher: AppliedVoucher | null; ongkir: number };

/** An order as guests have begun to pay it. */
export type SoldOrder = { lines: readonly CartLine[]; putOn: PutOn };

export async function readSold(salesNum: string, on: Statements): Promise<SoldOrder> {
  const lines = (await readSoldLines(salesNum, on)).map(({ line }) => line);
  return { lines, putOn: await readSoldWith(salesNum, on) };
}

export const readPutOn = ({ voucher, ongkir = 0 }: Partial<PutOn>): PutOn => {
  return { voucher: voucher ?? null, ongkir };
};

/** As guests have begun to pay the order, whatever its saved bill has by now. */
export async function readSoldWith(salesNum: string, on: Statements): Promise<PutOn> {
  const sale = await readStoredSale(salesNum, on);
  const { voucherCode: code, ongkir = 0, ongkirCut = 0, tipTotal = 0, items = [] } = sale;
  const readVoucher = (): AppliedVoucher | null => {
    if (!code) return null;
    if (ongkirCut > 0) return { code, amount: ongkirCut, kind: "Ongkir" };
    // The discount in its header no longer fits once a dish was voided or has moved.
    const dishes = items.reduce((sum, line) => sum + lineSubtotal(line), 0);
    const worth = dishes + sumOfCharges(chargesOfSale(sale)) + tipTotal + ongkir;
    return { code, amount: readCount(worth - sale.grandTotal) };
  };
  return { voucher: readVoucher(), ongkir };
}

/** What was put on the order since it was sold goes with the dishes that were ordered since. */
export function dividePutOn(now: PutOn, sold: PutOn): Record<"sold" | "added", PutOn> {
  const isAsSold = codeOf(now) === codeOf(sold);
  return {
    sold: isAsSold ? { ...sold, voucher: now.voucher } : sold,
    added: {
      voucher: isAsSold ? null : now.voucher,
      // The fee that somebody has typed is the one for all of it.
      ongkir: Math.max(0, now.ongkir - sold.ongkir),
    },
  };
}

const codeOf = ({ voucher }: PutOn) => voucher?.code.trim().toUpperCase();
