import { initDb, queryFirst } from "../../base/db/database";
import { type JsonRecord, readText } from "../../base/reading";
import { worthOf } from "./localVoucherCheck";

/** Whom or what a code stands for, as far as this device knows. */
export type ScanMatch = {
  kind: "voucher" | "member";
  /** As it is stored, which may differ in capitals from what was typed. */
  code: string;
  label: string;
  /** What a voucher takes off now; 0 for one that can't be used, and for a member. */
  amount: number;
};

/** null for an unknown code. Rejects when the device can't look. */
export async function findScanned(
  kind: ScanMatch["kind"],
  typed: string,
): Promise<ScanMatch | null> {
  await initDb();
  const row = await queryFirst<JsonRecord>(QUERIES[kind], [typed.trim().toUpperCase()]);
  if (!row) return null;
  const code = readText(row.code);
  const amount = kind === "voucher" ? worthOf(row) : 0;
  return { kind, code, label: readText(row.name) || code, amount };
}

const QUERIES: Readonly<Record<ScanMatch["kind"], string>> = {
  voucher: `SELECT voucherCode AS code, voucherName AS name, amount, quota, validFrom, validTo, status
    FROM ms_voucher WHERE UPPER(voucherCode) = ?`,
  member: "SELECT id AS code, memberName AS name FROM ms_member WHERE UPPER(id) = ?",
};
