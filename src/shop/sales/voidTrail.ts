import { getDb, initDb, type SqlValue } from "../../base/db/database";
import { insertRecords } from "../../base/db/insertRecords";
import type { VoidTrailColumn } from "../../base/db/schema";
import { logIfItFails } from "../../base/failures";
import { readCount } from "../../base/reading";
import { dbNowLocal } from "../../base/time/format";
import { FEES } from "./guestsAndCharges";

const AMOUNTS = ["grandTotal", "discount", ...FEES, "tip", "ongkir"] as const;

/** A cancelled sale: the amounts it had before, and why and by whom it was cancelled. */
type VoidTrail = {
  [Amount in (typeof AMOUNTS)[number]]?: number | null;
} & {
  salesNum: string;
  branchId?: string | null;
  reasonId?: string | null;
  reasonNote?: string | null;
  userId?: string | null;
  /** The present time if this is missing. */
  voidDate?: string | null;
};

/**
 * Stores what a cancelled sale came to, and why it was cancelled. Never rejects: a sale can be
 * cancelled without this record. Within a transaction, pass its handle.
 */
export async function archiveVoidTrail(trail: VoidTrail, on = getDb()): Promise<void> {
  const salesNum = trail.salesNum.trim();
  if (salesNum === "") return;
  await logIfItFails("store the record of a void", async () => {
    await initDb();
    const amounts = AMOUNTS.map((name): [VoidTrailColumn, SqlValue] => [
      name,
      readCount(trail[name]),
    ]);
    const record = {
      id: `void-${salesNum}`,
      salesNum,
      branchId: trail.branchId ?? null,
      reasonId: trail.reasonId ?? null,
      reasonNote: trail.reasonNote?.slice(0, 500) || null,
      userId: trail.userId ?? null,
      voidDate: trail.voidDate || dbNowLocal(),
      ...Object.fromEntries(amounts),
    };
    await insertRecords(on, "tr_voidtrail", [record], { or: "REPLACE" });
  });
}
