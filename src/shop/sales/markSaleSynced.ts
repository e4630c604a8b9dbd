import { withTransaction } from "../../base/db/database";
import { SALE_TABLES } from "../../base/db/schema";
import { logAndReturn, logIfItFails } from "../../base/failures";

/** Marks all rows of a sale as synced. Call it when the backend has them. Never rejects. */
export async function markSaleSynced(salesNum: string): Promise<void> {
  const values = [new Date().toISOString(), salesNum];
  await logIfItFails("mark a sale as synced", async () => {
    await withTransaction(async (tx) => {
      for (const table of [...SALE_TABLES, "tr_voidtrail"]) {
        await tx
          .run(`UPDATE ${table} SET syncDate = ? WHERE salesNum = ? AND syncDate IS NULL`, values)
          .catch(logAndReturn("mark a sale as synced"));
      }
    });
  });
}
