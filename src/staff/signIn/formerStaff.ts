import { setWatermark } from "../../backend/outbox/syncState";
import { initDb, query, withTransaction } from "../../base/db/database";
import { ADMIN_ID, DEMO_CASHIER_ID } from "../../base/seedIds";
import { inTurn } from "../../base/turns";
import { mustForgetStaff, noteStaffForgotten } from "../../session/formerPlace";
import { ROLE_OWNER } from "../../session/roles";
import { ACCESS_WILDCARD } from "../access/accessKeys";
import { shutBuiltInOwner } from "../pins/builtInOwner";
import { removePinHash } from "../pins/pinRecords";
import { forgetKnownNames } from "./localUser";

/**
 * Staff, their rights and their PINs stay with the place that the device has left. Whoever signs in at the next one
 * waits for this, since their PIN may be kept under the same id. What fails is tried again with the next sign-in.
 * What waits for a printer stays there too: the next place has printers of its own.
 */
export function forgetFormerPlace(): Promise<void> {
  return inTurn("former staff", async () => {
    if (!(await mustForgetStaff())) return;
    await initDb();
    const users = await query<{ id: string }>("SELECT id FROM ms_posuser");
    for (const { id } of users) await removePinHash(id);
    await shutBuiltInOwner();
    await forgetKnownNames();
    await withTransaction(async (tx) => {
      await tx.run("DELETE FROM ms_posuser WHERE id NOT IN (?, ?)", [ADMIN_ID, DEMO_CASHIER_ID]);
      // A merchant may have changed what holds for a role, too.
      await tx.run("DELETE FROM ms_posuseraccess WHERE accessKey <> ? OR userId NOT IN (?, ?)", [
        ACCESS_WILDCARD,
        ADMIN_ID,
        ROLE_OWNER,
      ]);
      await tx.run("UPDATE ms_posuseraccess SET flagAllow = 1");
      await tx.run("DELETE FROM tr_printqueue");
      // The device may come back to the same place, which would send only what has changed.
      for (const domain of ["user", "useraccess"]) await setWatermark(domain, { pull: "" }, tx);
    });
    noteStaffForgotten();
  });
}
