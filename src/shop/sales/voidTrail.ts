import { getDb, initDb } from "../../base/db/database";
import { ignoreFailure } from "../../base/failures";
import { readCount } from "../../base/reading";
import { dbNowLocal } from "../../base/time/format";

/** What a sale came to before it was cancelled. */
type VoidTrail = {
  salesNum: string;
  branchId?: string | null;
  grandTotal?: number | null;
  discount?: number | null;
  service?: number | null;
  /** The platform fee. */
  feeQEL?: number | null;
  packaging?: number | null;
  tip?: number | null;
  ongkir?: number | null;
  reasonId?: string | null;
  reasonNote?: string | null;
  userId?: string | null;
  /** Now, when it isn't given. */
  voidDate?: string | null;
};

/** Never fails: a sale can be cancelled without its trail. Within a transaction, pass its handle. */
export async function archiveVoidTrail(trail: VoidTrail, on = getDb()): Promise<void> {
  const salesNum = trail.salesNum.trim();
  if (salesNum === "") return;
  await ignoreFailure("keep the trail of a void", async () => {
    await initDb();
    await on.run(
      `INSERT OR REPLACE INTO tr_voidtrail
         (id, salesNum, branchId, grandTotal, discount, service, feeQEL, packaging, tip, ongkir,
          reasonId, reasonNote, userId, voidDate)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
      [
        `void-${salesNum}`,
        salesNum,
        trail.branchId ?? null,
        readCount(trail.grandTotal),
        readCount(trail.discount),
        readCount(trail.service),
        readCount(trail.feeQEL),
        readCount(trail.packaging),
        readCount(trail.tip),
        readCount(trail.ongkir),
        trail.reasonId ?? null,
        trail.reasonNote?.slice(0, 500) || null,
        trail.userId ?? null,
        trail.voidDate || dbNowLocal(),
      ],
    );
  });
}
