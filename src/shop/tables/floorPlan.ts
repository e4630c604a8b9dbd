/** The tables that the dine-in screen offers. Their areas are called so in every language. */
export const FLOOR_PLAN = {
  Dalam: ["A1", "A2", "A3", "A4"],
  Teras: ["B1", "B2", "B3"],
  VIP: ["C1", "C2"],
} as const satisfies Record<string, readonly string[]>;

export type FloorSection = keyof typeof FLOOR_PLAN;

export const FLOOR_SECTIONS = Object.keys(FLOOR_PLAN) as FloorSection[];

export function sectionOf(table: string): FloorSection | undefined {
  return FLOOR_SECTIONS.find((section) =>
    FLOOR_PLAN[section].some((each: string) => each === table),
  );
}

/** The one form of a table number, in which "a-03" and "A3" are the same table. */
export function canonTableNo(tableNo: string | null | undefined): string {
  const text = (tableNo ?? "").trim().toUpperCase();
  const vip = /^VIP-?([12])$/.exec(text);
  if (vip) return `C${vip[1]}`;
  const [, letters, number] = /^([A-Z]+)-?0*(\d+)$/.exec(text) ?? [];
  return letters ? `${letters}${number}` : text.replaceAll("-", "");
}
