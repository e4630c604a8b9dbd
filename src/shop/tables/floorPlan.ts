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
