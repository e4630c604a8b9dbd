/**
 * The names of the roles. An access rule names either a user's id or, for all users of a role, one
 * of these.
 */
export const ROLE_OWNER = "Merchant Owner";
export const ROLE_STAFF = "Merchant Staff";

type Role = typeof ROLE_OWNER | typeof ROLE_STAFF;

const ROLE_NAMES: Readonly<Record<Role, readonly string[]>> = {
  [ROLE_OWNER]: ["merchant owner", "owner", "admin", "supervisor", "spv"],
  [ROLE_STAFF]: ["merchant staff", "staff", "kasir", "cashier"],
};

/** Returns the role that a text means; empty if it isn't a known role. */
export function normalizeRole(role: string | null | undefined): Role | "" {
  const name = role?.trim().toLowerCase() ?? "";
  return ([ROLE_OWNER, ROLE_STAFF] as const).find((each) => ROLE_NAMES[each].includes(name)) ?? "";
}
