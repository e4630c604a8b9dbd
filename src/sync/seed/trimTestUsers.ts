import { queryFirst, withTransaction } from "../../base/db/database";
import { logIfItFails } from "../../base/failures";
import { ADMIN_ID } from "../../base/seedIds";
import { removePinHash } from "../../staff/pins/pinRecords";

const FORMER_OWNER_ID = "u-owner";

/**
 * Deletes the second owner account of older app versions. The deposits that it has booked are
 * assigned to the built-in owner.
 */
export async function trimTestUsers(): Promise<void> {
  const former = [FORMER_OWNER_ID];
  await logIfItFails("remove a former test user", async () => {
    if (!(await queryFirst("SELECT 1 FROM ms_posuser WHERE id = ?", former))) return;
    await removePinHash(FORMER_OWNER_ID);
    await withTransaction(async (tx) => {
      await tx.run("DELETE FROM ms_posuseraccess WHERE userId = ?", former);
      for (const table of ["tr_memberdeposit", "tr_membertransactionlog"]) {
        await tx.run(`UPDATE ${table} SET userId = ? WHERE userId = ?`, [ADMIN_ID, ...former]);
      }
      await tx.run("DELETE FROM ms_posuser WHERE id = ?", former);
    });
  });
}
