import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { tr } from "../../base/i18n/lookup";
import { readNumber } from "../../base/reading";
import { roundHalfUp } from "../../base/rounding";
import { loadKnownTables } from "../tables/knownTables";
import { toBookedTableNo } from "../tables/tableNumbers";

export type BookingTable = {
  /** The table number as `toBookedTableNo` writes it: "A2". */
  no: string;
  section: string;
  /** How many seats it has. 0 if that isn't known: any number of guests can book the table then. */
  kap: number;
};

/**
 * Loads all tables for the booking form, sorted by number. If this device has none, returns the
 * built-in ones. Never rejects.
 */
export async function loadBookingTables(): Promise<readonly BookingTable[]> {
  return (await loadKnownTables())
    .map(({ number, section, seats }) => ({ no: toBookedTableNo(number), section, kap: seats }))
    .filter(({ no }) => no !== "");
}

export function tableLabel({ no, section, kap }: BookingTable): { label: string; detail: string } {
  return { label: `${no} · ${section}`, detail: fillPlaceholders(tr("bok_seats"), { n: kap }) };
}

/**
 * Finds the smallest table with enough seats for the guests. If several have the same size, it
 * takes the first. Returns undefined if no table is large enough.
 */
export function smallestFit(
  tables: readonly BookingTable[],
  guests: number,
): BookingTable | undefined {
  const neededSeats = Math.max(1, roundHalfUp(readNumber(guests) || 0));
  return tables
    .filter(({ kap }) => kap >= neededSeats)
    .reduce<BookingTable | undefined>(
      (best, table) => (best && best.kap <= table.kap ? best : table),
      undefined,
    );
}
