import { enqueueOutboxPhysical, type RowChange } from "../../backend/outbox/changedRows";
import { keepOwed } from "../../backend/outbox/owedSales";
import type { SqlValue, Statements } from "../../base/db/database";
import { insertRecords } from "../../base/db/insertRecords";
import { isRecord, parseJson, readText } from "../../base/reading";
import { roundHalfUp } from "../../base/rounding";
import { divideBill } from "./billShares";
import { newSaleClientId, queueNoOf } from "./ids";
import { type BillLine, type MovedLine, moveLine } from "./movedLines";

/** The two bills between which guests take something along, and what is written to both. */

export type MoveOrder = {
  from: string;
  /** The empty text for a bill that has no number yet. */
  to: string;
  tableNo: string;
  /** How much of which line. */
  wanted: ReadonlyMap<string, number>;
};

/** A row of `tr_saleshead`. */
type Bill = Readonly<Record<string, SqlValue>>;

/** Throws a message for the user when nothing can be moved. */
export async function readBills({ from, to, wanted }: MoveOrder, on: Statements) {
  const source = await readBill(from, on);
  if (!source) throw new Error(`Bill asal ${from} tidak ditemukan.`);
  if (source.status === "paid") {
    throw new Error(`Bill ${from} sudah lunas - tidak bisa dipindah.`);
  }
  const lines = new Map((await readLines(from, on)).map((line) => [line.id, line]));
  const chosen = [...wanted].flatMap(([id, qty]) => {
    const line = lines.get(id);
    return line ? [{ line, qty: Math.min(qty, line.qty) }] : [];
  });
  if (chosen.length === 0) throw new Error("Item yang dipilih tidak ada di bill asal.");

  if (to === from) throw new Error("Bill tujuan sama dengan bill asal.");
  const target = to === "" ? null : await readBill(to, on);
  if (target?.status === "paid") {
    throw new Error(`Bill tujuan ${to} sudah lunas - pilih bill lain.`);
  }
  const moves = chosen.filter(({ qty }) => qty > 0);
  if (moves.length === 0) throw new Error("Tidak ada item yang berhasil dipindah.");
  return { source, target, moves };
}

function readBill(salesNum: string, on: Statements): Promise<Bill | null> {
  return on.queryFirst("SELECT * FROM tr_saleshead WHERE salesNum = ?", [salesNum]);
}

function readLines(salesNum: string, on: Statements): Promise<BillLine[]> {
  return on.query<BillLine>(
    `SELECT id, menuId, menuName, COALESCE(qty, 0) AS qty, COALESCE(price, 0) AS price,
       COALESCE(discount, 0) AS discount, COALESCE(subtotal, 0) AS subtotal, note, stationId, status
     FROM tr_salesmenu WHERE salesNum = ?`,
    [salesNum],
  );
}

export type RowNotice = { table: string; rowId: string; op: RowChange };

/** What has been written, for those who must hear of it once it is certain. */
export type WrittenMove = {
  movedIds: string[];
  clientId: string;
  at: string;
  changes: RowNotice[];
  /** The other bill is the first one under a new number. */
  isWholeBill: boolean;
};

export async function writeMove(order: MoveOrder, tx: Statements): Promise<WrittenMove> {
  const { from, to, tableNo } = order;
  const { source, target, moves } = await readBills(order, tx);
  const at = new Date().toISOString();
  const changes: RowNotice[] = [];
  const queue = async (table: string, rowId: string, op: RowChange) => {
    await enqueueOutboxPhysical(table, rowId, op, tx);
    changes.push({ table, rowId, op });
  };

  const clientId = readText(target?.client_id).trim() || newSaleClientId();
  if (target) {
    await updateBill(to, { tableNo, client_id: clientId }, tx);
  } else {
    await openBill({ salesNum: to, client_id: clientId, tableNo }, source, at, tx);
    await queue("tr_saleshead", to, "insert");
  }
  const moved: MovedLine[] = [];
  for (const { line, qty } of moves) {
    moved.push(await moveLine(line, qty, { tx, to: { salesNum: to, clientId }, at, queue }));
  }

  const left = await readLines(from, tx);
  // Dishes that were cancelled stay as lines of no quantity.
  const isWholeBill = !target && left.every(({ qty }) => qty <= 0);
  const money = divideBill(source, target ?? {}, sum(moved, "subtotal"));
  await updateBill(from, { ...sumsOf(left), ...money.source, updatedAt: at }, tx);
  const joined = await readLines(to, tx);
  await updateBill(to, { ...sumsOf(joined), ...money.target, updatedAt: at }, tx);
  if (isWholeBill) await takePaymentsAlong(source, from, to, tx);
  await queue("tr_saleshead", from, "update");
  await queue("tr_saleshead", to, "update");

  if (isWholeBill) {
    for (const table of FOLLOWING_TABLES) {
      await tx.run(
        `UPDATE ${table} SET salesNum = ?, client_id = ?, syncDate = NULL WHERE salesNum = ?`,
        [to, clientId, from],
      );
      await queue(table, to, "update");
    }
  } else {
    await tx.run(
      `INSERT INTO tr_kitchenticket (id, ticketNo, salesNum, client_id, status, createdAt, updatedAt)
       VALUES (?, ?, ?, ?, 'Baru', ?, ?) ON CONFLICT(id) DO NOTHING`,
      [`kt-${to}`, to, to, clientId, at, at],
    );
  }
  return { movedIds: moved.map(({ id }) => id), clientId, at, changes, isWholeBill };
}

/** What belongs to a bill and not to one of its lines. */
const FOLLOWING_TABLES = [
  "tr_salespayment",
  "tr_salesvoucherusage",
  "tr_salesinfo",
  "tr_platformfee",
  "tr_kitchenticket",
];

async function openBill(
  bill: Record<"salesNum" | "client_id" | "tableNo", string>,
  source: Bill,
  at: string,
  tx: Statements,
): Promise<void> {
  await insertRecords(tx, "tr_saleshead", [
    {
      ...bill,
      ...pick(source, "branchId", "terminalId", "userId", "shiftId", "memberId", "customerName"),
      customerId: source.customerId || null,
      salesMode: source.salesMode || "DINE_IN",
      cashierName: source.cashierName || source.userId || "",
      queueNumber: queueNoOf(bill.salesNum),
      status: "open",
      salesDate: at,
      createdAt: at,
      updatedAt: at,
    },
  ]);
}

/** What has been paid and agreed for a whole bill, and what stands there once it has moved. */
const PAYMENT_COLUMNS = {
  grandTotal: 0,
  paidAmount: 0,
  changeAmount: 0,
  paymentMethod: null,
  voucherCode: null,
  voucherAmount: 0,
  tip: 0,
  ongkir: 0,
  packaging: 0,
  onlineOrderId: null,
  owedOrder: null,
};

/** Guests who have paid a part must not be asked for it again. */
async function takePaymentsAlong(
  source: Bill,
  from: string,
  to: string,
  tx: Statements,
): Promise<void> {
  await updateBill(to, pick(source, ...Object.keys(PAYMENT_COLUMNS)), tx);
  await updateBill(from, PAYMENT_COLUMNS, tx);
  // The backend's answer to it is kept with the bill whose number it names.
  const order = parseJson(readText(source.owedOrder));
  if (isRecord(order)) await keepOwed("order", to, { ...order, salesNum: to, displayNo: to }, tx);
}

function pick(row: Bill, ...columns: string[]): Record<string, SqlValue> {
  return Object.fromEntries(columns.map((column) => [column, row[column] ?? null]));
}

async function updateBill(salesNum: string, values: Bill, tx: Statements): Promise<void> {
  const columns = Object.keys(values).map((column) => `${column} = ?`);
  await tx.run(`UPDATE tr_saleshead SET ${columns.join(", ")} WHERE salesNum = ?`, [
    ...Object.values(values),
    salesNum,
  ]);
}

function sumsOf(lines: readonly BillLine[]) {
  return { subtotal: sum(lines, "subtotal"), discount: sum(lines, "discount") };
}

function sum<Name extends string>(rows: readonly Record<Name, number>[], column: Name): number {
  return roundHalfUp(rows.reduce((total, row) => total + row[column], 0));
}
