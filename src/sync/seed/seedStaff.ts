/*
 * Writes the built-in roles, access rules and two users, and gives these users a PIN if they have
 * none. The rows come first, then the owner's role is filled in, then the PINs follow. A failure
 * in the rows or the role rejects the whole call, whereas each PIN step catches its own failure.
 */
import { run } from "../../base/db/database";
import { logAndReturn } from "../../base/failures";
import { ADMIN_ID, DEMO_BRANCH_ID, DEMO_CASHIER_ID } from "../../base/seedIds";
import { buildSettings } from "../../platform/buildSettings";
import { ROLE_OWNER, ROLE_STAFF } from "../../session/roles";
import { ACCESS_WILDCARD, SENSITIVE_KEYS } from "../../staff/access/accessKeys";
import { lockBuiltInOwner } from "../../staff/pins/builtInOwner";
import { readStoredPinRecord, savePinHash } from "../../staff/pins/pinRecords";
import { insertMissingRows, type SeedRows } from "./insertMissingRows";

/**
 * In the access table, `userId` holds either a user's id or a role. Staff get an explicit 0 for
 * each sensitive key, while the owner's role and the admin get the wildcard.
 */
const STAFF: readonly SeedRows[] = [
  {
    table: "ms_posuserrole",
    rows: [ROLE_OWNER, ROLE_STAFF].map((role) => ({ id: role, roleName: role, flagActive: 1 })),
  },
  {
    table: "ms_posuseraccess",
    key: ["userId", "accessKey"],
    rows: [
      { userId: ADMIN_ID, accessKey: ACCESS_WILDCARD, flagAllow: 1 },
      { userId: ROLE_OWNER, accessKey: ACCESS_WILDCARD, flagAllow: 1 },
      ...[...SENSITIVE_KEYS].map((accessKey) => ({ userId: ROLE_STAFF, accessKey, flagAllow: 0 })),
    ],
  },
  {
    table: "ms_posuser",
    rows: [
      { id: ADMIN_ID, username: "admin", branchId: DEMO_BRANCH_ID, role: ROLE_OWNER },
      { id: DEMO_CASHIER_ID, username: "kasir", branchId: DEMO_BRANCH_ID, role: ROLE_STAFF },
    ],
  },
];

export async function seedStaff(): Promise<void> {
  await insertMissingRows(STAFF);
  // Fills in a role that is null or empty. Another role that the admin already has stays.
  await run("UPDATE ms_posuser SET role = ? WHERE id = ? AND COALESCE(role, '') = ''", [
    ROLE_OWNER,
    ADMIN_ID,
  ]);
  // Both calls reject if the stored PINs can't be read, because a new PIN could replace one that is
  // in use. The next start tries again.
  await seedAdminPin().catch(logAndReturn("write the owner's first PIN"));
  await seedDemoPin().catch(logAndReturn("write the demo PIN"));
}

async function seedAdminPin(): Promise<void> {
  // The owner is locked only if no PIN record is found. If the read rejects, the lock isn't
  // reached.
  if (!(await readStoredPinRecord(ADMIN_ID))) await lockBuiltInOwner();
}

async function seedDemoPin(): Promise<void> {
  const { demoPin } = buildSettings;
  // A build without a demo PIN returns before the stored record is read, and the cashier gets no
  // PIN here.
  if (!demoPin || (await readStoredPinRecord(DEMO_CASHIER_ID))) return;
  await savePinHash(DEMO_CASHIER_ID, demoPin);
}
