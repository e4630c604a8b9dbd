/*
 * Writes the roles, access rules and first accounts that a device needs before anyone can sign in.
 * Both exported functions can run at every start: they add what is missing and keep existing rows
 * and PINs, except that an owner without a role gets it back.
 */
import { buildSettings } from "../../platform/buildSettings";
import { ACCESS_WILDCARD, SENSITIVE_KEYS } from "../access/accessKeys";
import { ROLE_OWNER, ROLE_STAFF } from "../access/roles";
import { run } from "../db/database";
import { randomHex } from "../ids";
import { markPinChangeRequired } from "../pins/pinChange";
import { loadPinRecord, savePinHash } from "../pins/pinRecords";
import { ADMIN_ID, DEMO_BRANCH_ID, DEMO_CASHIER_ID } from "./identities";
import { insertMissing } from "./insertMissing";

export async function seedAccessRules(): Promise<void> {
  // A role's name is also its id, so access rules can refer to it directly.
  const roles = [ROLE_OWNER, ROLE_STAFF].map((role) => [role, role, 1]);
  await insertMissing("ms_posuserrole", ["id", "roleName", "flagActive"], roles);
  // `userId` holds an account's id or a role's name. Staff get an explicit 0 for each sensitive
  // key.
  await insertMissing(
    "ms_posuseraccess",
    ["userId", "accessKey", "flagAllow"],
    [
      [ADMIN_ID, ACCESS_WILDCARD, 1],
      [ROLE_OWNER, ACCESS_WILDCARD, 1],
      ...[...SENSITIVE_KEYS].map((key) => [ROLE_STAFF, key, 0]),
    ],
  );
}

export async function seedStaffAccounts(): Promise<void> {
  // Repairs an existing owner row whose role is null or empty, which the insert below would leave
  // as it is.
  await run("UPDATE ms_posuser SET role = ? WHERE id = ? AND COALESCE(role, '') = ''", [
    ROLE_OWNER,
    ADMIN_ID,
  ]);
  await insertMissing(
    "ms_posuser",
    ["id", "username", "branchId", "role"],
    [
      [ADMIN_ID, "admin", DEMO_BRANCH_ID, ROLE_OWNER],
      [DEMO_CASHIER_ID, "kasir", DEMO_BRANCH_ID, ROLE_STAFF],
    ],
  );
  if (!(await loadPinRecord(ADMIN_ID))) {
    // Nobody ever learns this PIN: it keeps the account shut until the owner chooses one.
    await savePinHash(ADMIN_ID, randomPin());
    await markPinChangeRequired(ADMIN_ID);
  }
  // With an empty `demoPin`, the cashier gets no PIN. A stored one is never replaced.
  if (buildSettings.demoPin && !(await loadPinRecord(DEMO_CASHIER_ID))) {
    await savePinHash(DEMO_CASHIER_ID, buildSettings.demoPin);
  }
}

/** Six digits. */
function randomPin(): string {
  // The remainder is at most 899,999, so the result has six digits without padding: 900,005 leaves
  // 5 and gives 100005.
  return String(100_000 + (Number.parseInt(randomHex(5), 16) % 900_000));
}
