/**
 * The built-in tables, for a device that doesn't have the merchant's. The names of their areas are
 * the same in every language.
 */
export const FLOOR_PLAN = [
  ...tablesOf("Dalam", { A1: 2, A2: 2, A3: 4, A4: 4 }),
  ...tablesOf("Teras", { B1: 4, B2: 6, B3: 6 }),
  ...tablesOf("VIP", { C1: 2, C2: 8 }),
];

function tablesOf(section: string, seats: Readonly<Record<string, number>>) {
  return Object.entries(seats).map(([number, count]) => ({ number, section, seats: count }));
}

export const FLOOR_SECTIONS = [...new Set(FLOOR_PLAN.map(({ section }) => section))];

export const isBuiltInTable = (table: string) => FLOOR_PLAN.some(({ number }) => number === table);

/** The digits of VIP tables that aren't C tables: "1" if the merchant has both a VIP1 and a C1. */
let separateVips: ReadonlySet<string> = new Set();

/**
 * Finds out whether VIP1 and VIP2 are tables of their own, and not just other names for C1 and C2.
 * `listTables` calls it. Until then, they count as other names.
 */
export function detectSeparateVipTables(tables: readonly { number: string }[]): void {
  const numbers = new Set(tables.map(({ number }) => plainTableNo(number)));
  separateVips = new Set(["1", "2"].filter((n) => numbers.has(`VIP${n}`) && numbers.has(`C${n}`)));
}

/**
 * The canonical form of a table number: "a-03" and "A3" both become A3. VIP1 becomes C1, unless the
 * merchant has both a VIP1 and a C1. The same holds for VIP2 and C2.
 */
export function canonTableNo(tableNo: string | null | undefined): string {
  const text = (tableNo ?? "").trim();
  const [, vip = ""] = /^VIP-?([12])$/i.exec(text) ?? [];
  return vip === "" || separateVips.has(vip) ? plainTableNo(text) : `C${vip}`;
}

/**
 * The table number in capitals and without hyphens. Zeros are left out between letters and digits:
 * "b-01" is B1, and "vip-1" is VIP1, but "01" stays as it is.
 */
export function plainTableNo(tableNo: string): string {
  const text = tableNo.trim().toUpperCase();
  const [, letters, number] = /^([A-Z]+)-?0*(\d+)$/.exec(text) ?? [];
  return letters ? `${letters}${number}` : text.replaceAll("-", "");
}
