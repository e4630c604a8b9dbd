/*
 * Holds the demo's customers as plain objects in an array that callers pass in, so a search or an
 * addition works directly on the caller's list. The starting list joins three fixed customers with
 * two generated groups, one for each of two branches. Fixed, generated and later unnamed customers
 * all go through the same constructor, which fills in the defaults. A member can be found by
 * customer id or by the key that a till gave them.
 */
import {
  customerIdFromLocalKey,
  localMemberKeyForCustomer,
  parseCustomerId,
} from "../src/shop/members/memberIdentity";

export type DemoCustomer = {
  id: number;
  /** The branch where they were registered. */
  branchId: string;
  /** The id that a till gave this member when it registered them. */
  tillKey?: string;
  name: string;
  email: string;
  phone: string;
  orderCount: number;
  totalSpent: number;
  pointsBalance: number;
  /**
   * Money that was paid in beforehand. It can be below 0, because tills accept deposit payments
   * offline.
   */
  depositBalance: number;
  vouchersValid: number;
  loyaltyMember: boolean;
};

/** The id under which tills store the member. */
export const localMemberKeyOf = ({ id, tillKey }: DemoCustomer) =>
  tillKey ?? localMemberKeyForCustomer(id);

export function findMember(customers: DemoCustomer[], key: string): DemoCustomer | undefined {
  // If neither parser finds an id in the key, `wanted` equals no customer's numeric id, and only
  // `tillKey` can still match. A customer without a `tillKey` never matches that way, because
  // `key` is a string.
  const wanted = parseCustomerId(key) ?? customerIdFromLocalKey(key);
  return customers.find(({ id, tillKey }) => id === wanted || tillKey === key);
}

/**
 * Adds a customer without a name. A till may send a new member's top-up before it sends their name.
 */
export function addUnnamedCustomer(
  customers: DemoCustomer[],
  details: Pick<DemoCustomer, "branchId" | "tillKey">,
): DemoCustomer {
  // One above the highest id in use, so gaps are not filled. The starting list ends at 4234, so
  // the first customer added to it gets 4235. The 0 makes an empty list start at 1.
  const id = Math.max(0, ...customers.map((each) => each.id)) + 1;
  const customer = newCustomer({ id, name: "", phone: "", loyaltyMember: false, ...details });
  customers.push(customer);
  return customer;
}

export function tierOf({ pointsBalance }: DemoCustomer): "GOLD" | "SILVER" | "BRONZE" {
  // Both limits are inclusive: 1000 points give GOLD, 999 and 250 give SILVER, 249 gives BRONZE.
  if (pointsBalance >= 1000) return "GOLD";
  return pointsBalance >= 250 ? "SILVER" : "BRONZE";
}

export function newCustomer(
  details: Pick<DemoCustomer, "id" | "branchId" | "name" | "phone"> & Partial<DemoCustomer>,
): DemoCustomer {
  // The details come last, so that they replace the defaults, including the email made from the
  // name.
  return {
    email: `${details.name.toLowerCase().replace(/\W+/g, ".")}@example.com`,
    orderCount: 0,
    totalSpent: 0,
    pointsBalance: 0,
    depositBalance: 0,
    vouchersValid: 0,
    loyaltyMember: true,
    ...details,
  };
}

export function createCustomers(): DemoCustomer[] {
  return [
    newCustomer({
      id: 101,
      branchId: "B001",
      name: "Dewi Anggraini",
      phone: "081200000101",
      orderCount: 34,
      totalSpent: 2415000,
      pointsBalance: 340,
      depositBalance: 150000,
      vouchersValid: 2,
    }),
    newCustomer({
      id: 102,
      branchId: "B001",
      name: "Hendra Gunawan",
      phone: "081200000102",
      orderCount: 3,
      totalSpent: 207000,
      loyaltyMember: false,
    }),
    newCustomer({
      id: 103,
      branchId: "B004",
      name: "Olivia Chen",
      phone: "0491570156",
      orderCount: 12,
      totalSpent: 264,
      pointsBalance: 120,
      depositBalance: 50,
      vouchersValid: 1,
    }),
    ...createRegulars("B001", 1001, "081200001", 58000, KEMANG_NAMES),
    ...createRegulars("B004", 4001, "0491571", 19, FREMANTLE_NAMES),
  ];
}

/** Makes a customer for each combination of these first and last names. */
function createRegulars(
  branchId: string,
  firstId: number,
  phonePrefix: string,
  usualBill: number,
  { first, last }: { first: string; last: string },
): DemoCustomer[] {
  // First names change fastest: with 20 first names, index 19 still has the first surname and
  // index 20 begins the second.
  const names = last
    .split(" ")
    .flatMap((name) => first.split(" ").map((firstName) => `${firstName} ${name}`));
  return names.map((name, index) => {
    // The figures depend only on the index, so each run creates the same customers. Index 4 gets 1
    // + 28 = 29 orders and 29 × 10 × 5 = 1450 points, which is GOLD. With a usual bill of 58000,
    // its deposit is 58000 × 5 = 290000.
    const orderCount = 1 + ((index * 7) % 41);
    const hasDeposit = index % 4 === 0;
    return newCustomer({
      id: firstId + index,
      branchId,
      name,
      phone: `${phonePrefix}${String(index).padStart(3, "0")}`,
      orderCount,
      totalSpent: orderCount * usualBill,
      pointsBalance: orderCount * 10 * (1 + (index % 5)),
      depositBalance: hasDeposit ? usualBill * (1 + (index % 9)) : 0,
      vouchersValid: index % 3,
    });
  });
}

/**
 * The 20 first names and 16 surnames make 320 customers, with ids 1001 to 1320. Longer lists must
 * keep these ids below 4001, where the other branch's begin.
 */
const KEMANG_NAMES = {
  first:
    "Agus Ayu Bayu Citra Dian Eka Fajar Gita Indra Intan Joko Kartika Lukman Mega Nanda Putri Rahmat Rina Surya Wulan",
  last: "Firmansyah Halim Hidayat Kusuma Mahendra Nugroho Pratiwi Purnama Safitri Santoso Saputra Setiawan Siregar Suharto Tanjung Wibowo",
};

const FREMANTLE_NAMES = {
  first:
    "Amelia Ben Charlotte Daniel Ella Finn Grace Harry Isla James Kate Lachlan Matilda Noah Ruby Sam Tahlia Will",
  last: "Anderson Baker Campbell Doyle Evans Harris Kelly Martin Murphy Nguyen Ryan Taylor Walker",
};
