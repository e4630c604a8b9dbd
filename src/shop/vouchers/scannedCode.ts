import { initDb, queryFirst } from "../../base/db/database";
import { type JsonRecord, readText } from "../../base/reading";
import { voucherWorth } from "./localVoucherCheck";

/** The voucher or member that belongs to a scanned code, as stored on this device. */
export type ScanMatch = {
  kind: "voucher" | "member";
  /** The code as it is stored. It may differ in capitals from the scanned one. */
  code: string;
  label: string;
  /** The value of a voucher that can be used now. 0 for any other voucher, and for a member. */
  amount: number;
};

/**
 * Finds the voucher or member with a scanned or typed code; null if there is none on this device.
 * Doesn't find promotions. Rejects if the database can't be read.
 */
export async function findVoucherOrMemberByCode(
  kind: ScanMatch["kind"],
  typed: string,
): Promise<ScanMatch | null> {
  await initDb();
  const row = await queryFirst<JsonRecord>(QUERIES[kind], [typed.trim().toUpperCase()]);
  if (!row) return null;
  const code = readText(row.code);
  const amount = kind === "voucher" ? voucherWorth(row) : 0;
  return { kind, code, label: readText(row.name) || code, amount };
}

const QUERIES: Readonly<Record<ScanMatch["kind"], string>> = {
  voucher: `SELECT voucherCode AS code, voucherName AS name, amount, quota, validFrom, validTo, status
    FROM ms_voucher WHERE UPPER(voucherCode) = ?`,
  member: "SELECT id AS code, memberName AS name FROM ms_member WHERE UPPER(id) = ?",
};
