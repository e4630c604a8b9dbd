import { fill } from "../../base/i18n/fill";
import { tr } from "../../base/i18n/lookup";
import { readNumber } from "../../base/reading";
import { roundHalfUp } from "../../base/rounding";
import { plainTableNo } from "../tables/floorPlan";
import { loadKnownTables } from "../tables/knownTables";

/** A table that can be booked. */
export type BookingTable = {
  /** As `bookedTableNo` writes it. */
  no: string;
  section: string;
  /** How many seats it has. */
  kap: number;
};

/** The number by which bookings know a table, also when its seats stand behind it: "A-02 (4 kursi)" is A2. */
export function bookedTableNo(table: string): string {
  const text = table.trim();
  return plainTableNo(text.endsWith(")") ? text.replace(/\s*\(.*$/s, "") : text);
}

/** By number. Never fails. */
export async function loadBookingTables(): Promise<readonly BookingTable[]> {
  return (await loadKnownTables())
    .map(({ number, section, seats }) => ({ no: bookedTableNo(number), section, kap: seats }))
    .filter(({ no }) => no !== "");
}

export function tableLabel({ no, section, kap }: BookingTable): { label: string; detail: string } {
  return { label: `${no} · ${section}`, detail: fill(tr("bok_seats"), { n: kap }) };
}

/** The table with the fewest seats at which all find room; of several, the first. */
export function smallestFit(
  tables: readonly BookingTable[],
  guests: number,
): BookingTable | undefined {
  const need = Math.max(1, roundHalfUp(readNumber(guests) || 0));
  return tables
    .filter(({ kap }) => kap >= need)
    .reduce<BookingTable | undefined>(
      (best, table) => (best && best.kap <= table.kap ? best : table),
      undefined,
    );
}
