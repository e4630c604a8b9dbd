/** A role's name is also the subject of the rules for all who have it. */
export const ROLE_OWNER = "Merchant Owner";
export const ROLE_STAFF = "Merchant Staff";

type Role = typeof ROLE_OWNER | typeof ROLE_STAFF;

const ROLE_NAMES: Readonly<Record<Role, readonly string[]>> = {
  [ROLE_OWNER]: ["merchant owner", "owner", "admin", "supervisor", "spv"],
  [ROLE_STAFF]: ["merchant staff", "staff", "kasir", "cashier"],
};

/** The empty text for a role that has no rules. */
export function normalizeRole(role: string | null | undefined): Role | "" {
  const name = role?.trim().toLowerCase() ?? "";
  return ([ROLE_OWNER, ROLE_STAFF] as const).find((each) => ROLE_NAMES[each].includes(name)) ?? "";
}
