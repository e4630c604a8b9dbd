import { initDb, query } from "../../base/db/database";

/** The kitchen stations that are used until the merchant has named some. */
export const DEFAULT_KITCHEN_STATIONS: readonly string[] = [
  "Dapur Utama",
  "Bar / Minuman",
  "Dessert",
  "Lainnya",
];

/**
 * Loads the names of up to 20 active stations, or the default ones if there are none. Stations that
 * print receipts are listed, too. Never rejects.
 */
export async function loadKitchenStations(): Promise<readonly string[]> {
  try {
    await initDb();
    const rows = await query<{ stationName: string | null }>(
      "SELECT stationName FROM ms_station WHERE flagActive = 1 ORDER BY rowid LIMIT 20",
    );
    const names = rows.map(({ stationName }) => stationName?.trim() ?? "").filter(Boolean);
    return names.length > 0 ? [...new Set(names)] : DEFAULT_KITCHEN_STATIONS;
  } catch {
    return DEFAULT_KITCHEN_STATIONS;
  }
}
