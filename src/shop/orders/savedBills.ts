/**
 * Bills that are saved on this device until they are paid or deleted. They themselves are never
 * sent to the backend. It gets the state of their tables, and a sale once guests pay.
 */

import { isOfBranch } from "../../base/db/branchRows";
import { getDb, initDb, type Statements } from "../../base/db/database";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { tr } from "../../base/i18n/lookup";
import { uniqueTimestamp } from "../../base/ids";
import { rp } from "../../base/money/format";
import {
  isRecord,
  parseJson,
  readCount,
  readList,
  readName,
  readOptionalNumber,
  readText,
} from "../../base/reading";
import { fmtTimeInTz } from "../../base/time/format";
import { withoutEmptyFields } from "../../base/withoutEmptyFields";
import { getBranchId } from "../../session/binding";
import { findMemberNames, guestNameOf, type MemberNames } from "../members/memberNames";
import type { CartLine } from "../sales/cartLine";
import { nextSalesNum } from "../sales/numbering";
import { toCashierMode } from "../sales/saleNames";
import { findOpenSales, type OpenSale } from "../sales/storedSales";
import { type AppliedVoucher, voucherExtras } from "../vouchers/appliedVoucher";
import { billTitle } from "./billParams";
import { orderTotals } from "./billTotals";
import { NO_ORDER, type OrderFields, toOrderFields, withNewFields } from "./order";
import type { NewOrder } from "./params";
import { getTillSettings } from "./tillSettings";

export type SavedBill = NewOrder & {
  total: number;
  /** The branch whose prices the bill has. Missing in older bills. */
  branchId: string;
  /** When the bill was saved, in milliseconds since 1970. */
  ts: number;
};

/**
 * Draws a new sales number. Returns an empty text if the device can't issue one. The bill is then
 * saved without a number.
 */
export function drawSalesNum(): Promise<string> {
  return nextSalesNum().catch(() => "");
}

/**
 * Draws a new sales number. If the device can't issue one, returns a substitute that contains the
 * current time.
 */
export async function drawSalesNumOrSubstitute(): Promise<string> {
  return (await drawSalesNum()) || fillPlaceholders(tr("saved-fallback-num"), { t: Date.now() });
}

export async function insertBill(bill: SavedBill, tx: Statements): Promise<void> {
  const at = new Date().toISOString();
  await tx.run(
    `INSERT INTO tr_draftorder (id, payload, createdAt, updatedAt, syncDate)
     VALUES (?, ?, ?, ?, NULL)`,
    [`draft-${uniqueTimestamp()}`, JSON.stringify(bill), at, at],
  );
}

/**
 * The SQL condition for a saved bill with a given sales number. It compares the field `salesNum`. A
 * text search would also find the number in a note, or as a part of a longer number.
 */
const SALES_NUM_CONDITION = `CASE WHEN json_valid(payload)
  THEN trim(json_extract(payload, '$.salesNum')) = ? END`;

type SavedBillFacts = { id: string; table: string; voucherCode: string; isKeptByTill: boolean };

/**
 * Finds the saved bill with this sales number; null if there is none. Inside a transaction, pass
 * its handle as `on`.
 */
export async function findSavedBillFacts(
  salesNum: string,
  on = getDb(),
): Promise<SavedBillFacts | null> {
  const row = await on.queryFirst<
    Record<"id" | "place" | "voucher" | "isKept", string | number | null>
  >(
    `SELECT id, json_extract(payload, '$.table') AS place,
       json_extract(payload, '$.voucher.code') AS voucher,
       json_extract(payload, '$.isKeptByTill') AS isKept
     FROM tr_draftorder WHERE ${SALES_NUM_CONDITION} LIMIT 1`,
    [salesNum.trim()],
  );
  return (
    row && {
      id: readText(row.id),
      table: readText(row.place),
      voucherCode: readText(row.voucher),
      isKeptByTill: row.isKept === 1,
    }
  );
}

/**
 * Finds the id of the saved bill with this sales number; null if there is none. Inside a
 * transaction, pass its handle as `on`.
 */
export async function findSavedBillId(salesNum: string, on = getDb()): Promise<string | null> {
  return (await findSavedBillFacts(salesNum, on))?.id ?? null;
}

export async function isBillSaved(salesNum: string): Promise<boolean> {
  await initDb();
  return (await findSavedBillId(salesNum)) !== null;
}

/**
 * Deletes the saved bills with this sales number. Returns their tables, which the caller has to
 * free.
 */
export async function deleteSavedBillsWithNumber(
  salesNum: string,
  tx: Statements,
): Promise<string[]> {
  const number = salesNum.trim();
  if (number === "") return [];
  const rows = await tx.query<{ place: unknown }>(
    `SELECT json_extract(payload, '$.table') AS place FROM tr_draftorder WHERE ${SALES_NUM_CONDITION}`,
    [number],
  );
  await tx.run(`DELETE FROM tr_draftorder WHERE ${SALES_NUM_CONDITION}`, [number]);
  return rows.map(({ place }) => readText(place));
}

export type SavedBillEntry = Omit<NewOrder, "title" | "isKeptByTill"> & {
  id: string;
  /** Two letters for the sales mode, such as "DI" for "Dine In". */
  badge: string;
  /** The sales mode as the list shows it: "Dine In", not "DINE IN". */
  mode: string;
  title: string;
  /** One text with the number of pieces, the total and the time. */
  detail: string;
  /**
   * The total of the whole order. It is calculated anew, because the stored total may lack charges.
   */
  total: number;
};

/**
 * Loads this branch's saved bills, newest first. A bill that can't be read is left out. Inside a
 * transaction, pass its handle as `on`.
 */
export async function listSavedBills(on?: Statements): Promise<SavedBillEntry[]> {
  if (!on) await initDb();
  const rows = await (on ?? getDb()).query<{
    id: string;
    payload: string;
    createdAt: string | null;
  }>("SELECT id, payload, createdAt FROM tr_draftorder ORDER BY createdAt DESC, rowid DESC");
  const branchId = getBranchId();
  const bills = rows.flatMap(({ id, payload, createdAt }) => {
    const bill = readSavedBill(payload);
    return bill && isOfBranch(bill, branchId) ? [{ id, bill, createdAt }] : [];
  });
  const names = await findMemberNames(
    bills.map(({ bill }) => readText(bill.memberId)),
    on,
  );
  const sales = await findOpenSales(
    bills.map(({ bill }) => readText(bill.salesNum).trim()),
    on,
  );
  return bills.map(({ id, bill, createdAt }) =>
    draftToSaved(id, bill, createdAt, names, sales.get(readText(bill.salesNum).trim())),
  );
}

/**
 * Reads the stored text of a saved bill. Returns null if the text isn't valid JSON, or if one of
 * the lines can't be read.
 */
export function readSavedBill(payload: string): SavedBill | null {
  const bill = parseJson(payload);
  if (!isRecord(bill)) return null;
  const lines = readList(bill.items).map(readLine);
  const items = lines.filter((line) => line !== null);
  return items.length === lines.length ? { ...(bill as SavedBill), items } : null;
}

/**
 * Reads a line of a saved bill. A missing price or quantity counts as 0: otherwise the whole bill
 * would cost nothing. Returns null if the line isn't an object, or if its extras aren't a list of
 * objects.
 */
function readLine(line: unknown): CartLine | null {
  if (!isRecord(line)) return null;
  const extras = line.modifiers ?? [];
  if (!Array.isArray(extras) || !extras.every(isRecord)) return null;
  return {
    ...(line as CartLine),
    basePrice: readAmount(line.basePrice),
    qty: readAmount(line.qty),
    modifiers: extras.map(({ name, price }) => ({
      name: readText(name),
      price: readAmount(price),
    })),
  };
}

const readAmount = (value: unknown) => readOptionalNumber(value) ?? 0;

const MODE_LABELS: readonly [RegExp, mode: string | null, badge: string][] = [
  [/^DINE[ -]IN$/, "Dine In", "DI"],
  [/^TAKE ?AWAY$/, "Take Away", "TA"],
  [/^(GO|GRAB)FOOD$/, null, "GF"],
  [/^SHOPEEFOOD$/, null, "SF"],
  [/^$/, "Dine In", "OL"],
  [/./, null, "OL"],
];

export function draftToSaved(
  id: string,
  payload: object,
  createdAt: string | null,
  names: MemberNames = new Map(),
  sale?: OpenSale,
): SavedBillEntry {
  const bill = payload as Partial<Record<keyof SavedBill, unknown>>;
  const items = (Array.isArray(bill.items) ? bill.items : []) as CartLine[];
  const storedMode = readText(bill.mode ?? "DINE IN");
  const [, modeName, badge] =
    MODE_LABELS.find(([words]) => words.test(storedMode.toUpperCase())) ?? [];
  const mode = modeName ?? storedMode;
  const charged = items.filter(({ voided }) => !voided);
  const count = charged.reduce((sum, { qty }) => sum + (qty ?? 0), 0);
  const order = withNewFields(NO_ORDER, {
    ...(payload as OrderFields),
    mode: toCashierMode(mode),
    voucher: readVoucher(bill.voucher),
  });
  const { total } = orderTotals({ ...order, lines: items }, sale, getTillSettings());
  const time = fmtTimeInTz(new Date(Number(bill.ts) > 0 ? Number(bill.ts) : (createdAt ?? "")));
  return {
    ...toOrderFields(order),
    ...withoutEmptyFields({ ongkirCut: readCount(bill.ongkirCut) }),
    id,
    badge: badge ?? "",
    mode,
    title: order.guests.memberId
      ? billTitle({ ...order, mode: storedMode }, guestNameOf(order.guests, names))
      : readName(bill.title) || mode,
    items,
    total,
    detail: `${fillPlaceholders(tr("itemCount"), { n: count })} · ${rp(total)}${time && ` · ${time}`}`,
  };
}

function readVoucher(stored: unknown): AppliedVoucher | null {
  if (!isRecord(stored) || !stored.code) return null;
  const kind = readText(stored.kind);
  return {
    code: readText(stored.code),
    amount: readCount(stored.amount),
    ...(kind && { kind }),
    ...voucherExtras(stored as AppliedVoucher),
  };
}
