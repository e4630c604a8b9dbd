import { ROLE_OWNER, ROLE_STAFF } from "../src/session/roles";
import { ACCESS_WILDCARD, type AccessKey } from "../src/staff/access/accessKeys";
import type { Branch } from "./branches";
import type { PinHolder } from "./pins";

export type StaffMember = PinHolder & {
  id: string;
  name: string;
  role: "Merchant Owner" | "Merchant Staff";
  username: string;
  email: string;
  password: string;
  branchIds: string[];
  /** Exceptions from the rights of their role. */
  access?: Partial<Record<AccessKey, boolean>>;
};

type Staff = { staff: readonly StaffMember[] };

export function createStaff(): StaffMember[] {
  return [
    {
      id: "1",
      name: "Ratna Wijaya",
      role: ROLE_OWNER,
      username: "ratna",
      email: "ratna@example.com",
      password: "lembayung-1",
      pin: "111222",
      branchIds: ["B001", "B004"],
    },
    {
      id: "2",
      name: "Bima Prasetyo",
      role: ROLE_STAFF,
      username: "bima",
      email: "bima@example.com",
      password: "tubruk-2",
      pin: "222333",
      branchIds: ["B001"],
    },
    {
      id: "3",
      name: "Chloe Marsden",
      role: ROLE_STAFF,
      username: "chloe",
      email: "chloe@example.com",
      password: "flatwhite-3",
      pin: "333444",
      branchIds: ["B004"],
    },
    {
      id: "4",
      name: "Sekar Puspita",
      role: ROLE_STAFF,
      username: "sekar",
      email: "sekar@example.com",
      password: "gayo-4",
      pin: "444555",
      branchIds: ["B001"],
      access: { "order.void": true },
    },
    {
      id: "5",
      name: "Liam Sutton",
      role: ROLE_STAFF,
      username: "liam",
      email: "liam@example.com",
      password: "longblack-5",
      pin: "555666",
      branchIds: ["B004"],
      access: { "order.void": true },
    },
  ];
}

/** The rights that come with each role. */
const ROLE_ACCESS: readonly (readonly [role: string, key: AccessKey | "*", isAllowed: boolean])[] =
  [
    [ROLE_OWNER, ACCESS_WILDCARD, true],
    [ROLE_STAFF, "order.void", false],
    [ROLE_STAFF, "order.cancel", true],
    [ROLE_STAFF, "sale.refund", false],
    [ROLE_STAFF, "settings.edit", false],
    [ROLE_STAFF, "petty.approve", true],
  ];

export function staffOf({ staff }: Staff, branch: Branch): StaffMember[] {
  return staff.filter(({ branchIds }) => branchIds.includes(branch.id));
}

/**
 * The access rules of a branch's staff. Each begins with the role or the user id to which it
 * applies.
 */
export function accessRulesOf(merchant: Staff, branch: Branch) {
  const userRules = staffOf(merchant, branch).flatMap(({ id, access = {} }) =>
    Object.entries(access).map(([key, isAllowed]) => [id, key, isAllowed] as const),
  );
  return [...ROLE_ACCESS, ...userRules];
}

/** Whether the user has this right. A rule for the user counts before one for their role. */
export function hasAccessRight(
  merchant: Staff,
  branch: Branch,
  user: StaffMember,
  key: AccessKey,
): boolean {
  const rules = accessRulesOf(merchant, branch);
  for (const subject of [user.id, user.role]) {
    const rule = rules.find(
      ([ruleSubject, ruleKey]) =>
        ruleSubject === subject && [key, ACCESS_WILDCARD].includes(ruleKey),
    );
    if (rule) return rule[2];
  }
  return false;
}

/** Finds a staff member by id, user name or e-mail address. Upper and lower case don't matter. */
export function findStaff({ staff }: Staff, name: string): StaffMember | undefined {
  const wanted = name.trim().toLowerCase();
  return staff.find(({ id, username, email }) => [id, username, email].includes(wanted));
}

export const hasOwnerRole = ({ role }: StaffMember) => role === ROLE_OWNER;
