/** Loads the expenses and petty cash entries that were made on this device, for their lists. */

import { BRANCH_CONDITION } from "../../base/db/branchRows";
import { initDb, query, type SqlValue } from "../../base/db/database";
import { getLang } from "../../base/i18n/language";
import { readText, readWhole } from "../../base/reading";
import { dbNowInTz, fmtDateInTz, fmtMomentInTz } from "../../base/time/format";
import { parseStoredTime } from "../../base/time/zone";
import { getBranchId } from "../../session/binding";
import { type ApprovedRows, getApprovals } from "./approvals";

type EntryRow = Record<
  "id" | "coaName" | "amount" | "note" | "userId" | "expenseDate" | "photoPath" | "createdAt",
  SqlValue
>;

export type ExpenseEntry = {
  id: string;
  nama: string;
  tanggal: string;
  coa: string;
  /** The amount, as a positive number. */
  jumlah: number;
  disetujui: boolean;
  /** The photo's file on this device, or its web address; null without a photo. */
  photo: string | null;
  /** Whether the expense was made in the current month. */
  isOfThisMonth: boolean;
};

export const CASH_DIRECTIONS = ["Keluar", "Masuk"] as const;
export type CashDirection = (typeof CASH_DIRECTIONS)[number];

export type PettyCashEntry = {
  id: string;
  tanggal: string;
  keterangan: string;
  coa: string;
  arus: CashDirection;
  /** The amount, as a positive number. `arus` has the direction. */
  jumlah: number;
  kasir: string;
  disetujui: boolean;
  photo: string | null;
};

/**
 * Loads the branch's expenses that were entered on this device, newest first. Rejects if the
 * database can't be read.
 */
export async function loadExpenses(): Promise<ExpenseEntry[]> {
  const [approvals, rows] = [await getApprovals(), await loadRows("EX-%")];
  return rows.map((row) => toExpense(row, approvals));
}

export async function loadPettyCashEntries(): Promise<PettyCashEntry[]> {
  const [approvals, rows] = [await getApprovals(), await loadRows("PC-%")];
  return rows.map((row) => toPettyCash(row, approvals));
}

async function loadRows(ids: string): Promise<EntryRow[]> {
  await initDb();
  return query<EntryRow>(
    `SELECT id, coaName, amount, note, userId, expenseDate, photoPath, createdAt
     FROM tr_branchexpense
     WHERE id LIKE ? AND ${BRANCH_CONDITION}
     ORDER BY createdAt DESC`,
    [ids, getBranchId()],
  );
}

function toExpense(row: EntryRow, approvals: ApprovedRows, now = new Date()): ExpenseEntry {
  const { id, coa, jumlah, disetujui, photo } = toCommonFields(row, approvals);
  const text = timeOf(row);
  const date = text === "" ? now : new Date(parseStoredTime(text));
  const isDate = !Number.isNaN(date.getTime());
  return {
    id,
    nama: row.note === null ? "-" : (readText(row.note).split(" | ")[0] ?? ""),
    tanggal: isDate ? fmtDateInTz(date, getLang()) : text,
    coa,
    jumlah,
    disetujui,
    photo,
    isOfThisMonth: dbNowInTz(date).slice(0, 7) === dbNowInTz(now).slice(0, 7),
  };
}

function toPettyCash(row: EntryRow, approvals: ApprovedRows): PettyCashEntry {
  const { id, coa, jumlah, disetujui, photo } = toCommonFields(row, approvals);
  return {
    id,
    tanggal: formatEntryTime(timeOf(row)),
    keterangan: row.note === null ? "-" : readText(row.note),
    coa,
    arus: readWhole(row.amount) >= 0 ? "Masuk" : "Keluar",
    jumlah,
    kasir: row.userId === null ? "-" : readText(row.userId),
    disetujui,
    photo,
  };
}

const toCommonFields = ({ id, coaName, amount, photoPath }: EntryRow, approvals: ApprovedRows) => ({
  id: readText(id),
  coa: coaName === null ? "Operasional" : readText(coaName),
  jumlah: Math.abs(readWhole(amount)),
  disetujui: approvals[readText(id)] === true,
  photo: readText(photoPath) || null,
});

const timeOf = ({ expenseDate, createdAt }: EntryRow) => readText(expenseDate || createdAt);

/** The time of a petty cash entry. The names of months are Indonesian in all languages. */
function formatEntryTime(text: string): string {
  if (text === "") return fmtDateInTz(new Date(), "id");
  const date = new Date(parseStoredTime(text));
  return Number.isNaN(date.getTime()) ? text : fmtMomentInTz(date, "id");
}

export function pettyCashBalance(entries: readonly PettyCashEntry[]): number {
  return entries.reduce((sum, { arus, jumlah }) => sum + (arus === "Masuk" ? jumlah : -jumlah), 0);
}
