import type { SqlValue, Statements } from "../../base/db/database";
import { fill } from "../../base/i18n/fill";
import { getLang } from "../../base/i18n/language";
import { rp } from "../../base/money/format";
import { readText, readWhole } from "../../base/reading";
import { type BillMoney, divideBill } from "./billShares";
import { type BillLine, worthOf } from "./movedLines";

/** Whether guests can take something along to another bill, and what both come to then. */

// The text table has no words for these.
const ownTexts = {
  id: {
    voidSource: "Bill {bill} sudah dibatalkan - tidak bisa dipindah.",
    voidTarget: "Bill tujuan {bill} sudah dibatalkan - pilih bill lain.",
    paidStays:
      "{paid} dari bill ini sudah dibayar. Sisakan item senilai itu, atau pindahkan seluruh bill ke meja kosong.",
  },
  en: {
    voidSource: "Bill {bill} was cancelled - nothing can be moved off it.",
    voidTarget: "Bill {bill} was cancelled - pick another one to move to.",
    paidStays:
      "{paid} of this bill has been paid. Leave items worth that much, or move the whole bill to a free table.",
  },
} as const;

export type MoveOrder = {
  from: string;
  /** The empty text for a bill that has no number yet. */
  to: string;
  tableNo: string;
  /** How much of which line. */
  wanted: ReadonlyMap<string, number>;
};

/** A row of `tr_saleshead`. */
export type Bill = Readonly<Record<string, SqlValue>>;

export type MovePlan = {
  source: Bill;
  /** null when the guests go to a free table. */
  target: Bill | null;
  moves: { line: BillLine; qty: number }[];
  /** All that is on the bill goes to a free table: it is the same bill under a new number. */
  isWholeBill: boolean;
  money: { source: BillMoney; target: BillMoney };
  /** What stays on the bill has been paid before. */
  isPaidOff: boolean;
};

/** Throws a message for the user when nothing can be moved. */
export async function planMove(order: MoveOrder, on: Statements): Promise<MovePlan> {
  const { from, to, wanted } = order;
  const words = ownTexts[getLang()];
  const source = await readBill(from, on);
  if (!source) throw new Error(`Bill asal ${from} tidak ditemukan.`);
  if (source.status === "paid") {
    throw new Error(`Bill ${from} sudah lunas - tidak bisa dipindah.`);
  }
  if (source.status === "void") throw new Error(fill(words.voidSource, { bill: from }));
  const lines = await readLines(from, on);
  const chosen = [...wanted].flatMap(([id, qty]) => {
    const line = lines.find((row) => row.id === id);
    return line ? [{ line, qty: Math.min(qty, line.qty) }] : [];
  });
  if (chosen.length === 0) throw new Error("Item yang dipilih tidak ada di bill asal.");

  if (to === from) throw new Error("Bill tujuan sama dengan bill asal.");
  const target = to === "" ? null : await readBill(to, on);
  if (target?.status === "paid") {
    throw new Error(`Bill tujuan ${to} sudah lunas - pilih bill lain.`);
  }
  if (target?.status === "void") throw new Error(fill(words.voidTarget, { bill: to }));
  const moves = chosen.filter(({ qty }) => qty > 0);
  if (moves.length === 0) throw new Error("Tidak ada item yang berhasil dipindah.");

  // Dishes that were cancelled stay as lines of no quantity.
  const isEmptied = lines.every(({ id, qty }) => qty <= 0 || (wanted.get(id) ?? 0) >= qty);
  const isWholeBill = isEmptied && !target;
  const money = divideBill(source, target ?? {}, {
    moved: sum(moves.map(({ line, qty }) => worthOf(line, qty))),
    all: sum(lines.map(({ subtotal }) => subtotal)),
  });
  const paid = readWhole(source.paidAmount);
  const left = money.source.grandTotal;
  if (left < paid && !isWholeBill) throw new Error(fill(words.paidStays, { paid: rp(paid) }));
  const isPaidOff = !isEmptied && left === paid && left < readWhole(source.grandTotal);
  return { source, target, moves, isWholeBill, money, isPaidOff };
}

const sum = (amounts: number[]) => amounts.reduce((total, amount) => total + amount, 0);

function readBill(salesNum: string, on: Statements): Promise<Bill | null> {
  return on.queryFirst("SELECT * FROM tr_saleshead WHERE salesNum = ?", [salesNum]);
}

export function readLines(salesNum: string, on: Statements): Promise<BillLine[]> {
  return on.query<BillLine>(
    `SELECT id, menuId, menuName, COALESCE(qty, 0) AS qty, COALESCE(price, 0) AS price,
       COALESCE(discount, 0) AS discount, COALESCE(subtotal, 0) AS subtotal, note, stationId, status
     FROM tr_salesmenu WHERE salesNum = ?`,
    [salesNum],
  );
}

/** The pay-chain id of a bill; the empty text when it has none. */
export const clientIdOf = (bill: Bill | null) => readText(bill?.client_id).trim();
