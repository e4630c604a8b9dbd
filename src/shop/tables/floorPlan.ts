/** The tables of a device that doesn't know the merchant's. Their areas are called so in every language. */
export const FLOOR_PLAN = [
  ...tablesOf("Dalam", { A1: 2, A2: 2, A3: 4, A4: 4 }),
  ...tablesOf("Teras", { B1: 4, B2: 6, B3: 6 }),
  ...tablesOf("VIP", { C1: 2, C2: 8 }),
];

function tablesOf(section: string, seats: Readonly<Record<string, number>>) {
  return Object.entries(seats).map(([number, count]) => ({ number, section, seats: count }));
}

export const FLOOR_SECTIONS = [...new Set(FLOOR_PLAN.map(({ section }) => section))];

export const isPlanned = (table: string) => FLOOR_PLAN.some(({ number }) => number === table);

/** The one form of a table number, in which "a-03" and "A3" are the same table. */
export function canonTableNo(tableNo: string | null | undefined): string {
  const text = (tableNo ?? "").trim().toUpperCase();
  const vip = /^VIP-?([12])$/.exec(text);
  if (vip) return `C${vip[1]}`;
  const [, letters, number] = /^([A-Z]+)-?0*(\d+)$/.exec(text) ?? [];
  return letters ? `${letters}${number}` : text.replaceAll("-", "");
}
