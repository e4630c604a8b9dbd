import { setWatermark } from "../../backend/outbox/syncState";
import { initDb, query, withTransaction } from "../../base/db/database";
import { runInOrder } from "../../base/runInOrder";
import { ADMIN_ID, DEMO_CASHIER_ID } from "../../base/seedIds";
import { ROLE_OWNER } from "../../session/roles";
import { isStaffRemovalNeeded, markStaffRemoved } from "../../session/staffRemoval";
import { ACCESS_WILDCARD } from "../access/accessKeys";
import { lockBuiltInOwner } from "../pins/builtInOwner";
import { removePinHash } from "../pins/pinRecords";
import { forgetKnownNames } from "./localUser";

/**
 * Deletes the staff of the device's former branch, with their rights and PINs, and the print queue.
 * The two built-in accounts stay, but lose their PINs. Does nothing unless the device has left a
 * branch since the last deletion. A sign-in awaits this, because a user of the new branch may have
 * the same id as one of the former branch. If it fails, the next start of the app or the next
 * sign-in tries again.
 */
export function deleteFormerStaff(): Promise<void> {
  return runInOrder("former staff", async () => {
    if (!(await isStaffRemovalNeeded())) return;
    await initDb();
    const users = await query<{ id: string }>("SELECT id FROM ms_posuser");
    for (const { id } of users) await removePinHash(id);
    await lockBuiltInOwner();
    await forgetKnownNames();
    await withTransaction(async (tx) => {
      await tx.run("DELETE FROM ms_posuser WHERE id NOT IN (?, ?)", [ADMIN_ID, DEMO_CASHIER_ID]);
      // The merchant may also have changed the rules for whole roles, so these are reset too.
      await tx.run("DELETE FROM ms_posuseraccess WHERE accessKey <> ? OR userId NOT IN (?, ?)", [
        ACCESS_WILDCARD,
        ADMIN_ID,
        ROLE_OWNER,
      ]);
      await tx.run("UPDATE ms_posuseraccess SET flagAllow = 1");
      await tx.run("DELETE FROM tr_printqueue");
      // If the device returns to the former branch, a normal pull would only bring changes. Without
      // a pull date, it brings all users and rights again.
      for (const domain of ["user", "useraccess"]) await setWatermark(domain, { pull: "" }, tx);
    });
    markStaffRemoved();
  });
}
