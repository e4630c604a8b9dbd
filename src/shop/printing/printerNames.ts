import { initDb, query } from "../../base/db/database";

/** Loads the names of up to three active stations, the default one first. */
export async function loadPrinterNames(): Promise<string[]> {
  await initDb();
  const rows = await query<{ stationName: string | null }>(
    "SELECT stationName FROM ms_station WHERE flagActive = 1 ORDER BY flagDefault DESC LIMIT 3",
  );
  return rows.map(({ stationName }) => stationName?.trim() ?? "").filter((name) => name !== "");
}
