/**
 * Stores this device's printers, called stations, in a list. Printing reads only this list. When
 * the device becomes a different terminal or leaves its branch, `deletePrinterStations` deletes the
 * list. The printers screen stores it anew when it is opened: it takes the branch's printers and
 * their terminals from the database. None of these functions rejects.
 */

import { enqueueOutbox } from "../../backend/outbox/outbox";
import { getDb, initDb, query, run } from "../../base/db/database";
import { insertRecords } from "../../base/db/insertRecords";
import { readMerchantSetting, saveOwnSetting } from "../../base/db/merchantSettings";
import { logIfItFails } from "../../base/failures";
import { parseJson, readList, readRecord, readText } from "../../base/reading";
import { getJSON, setJSON } from "../../base/store";
import { getBranchId } from "../../session/binding";
import { type PrinterStation, roleToPrinterType, rowToStation, type StationRow } from "./station";

const STATIONS_KEY = "tamboru.printer.stations";
const BINDINGS_SETTING = ["printerBind", "bindings"] as const;

/**
 * The stored list. Its entries aren't checked, and older app versions may have stored other fields.
 */
export async function loadStoredStations(): Promise<PrinterStation[]> {
  return readList(await getJSON<unknown>(STATIONS_KEY)) as PrinterStation[];
}

/**
 * Loads the branch's printers from the database, and joins them with the stored list. Returns the
 * stored list alone if the database has none or can't be read.
 */
export async function loadStations(): Promise<PrinterStation[]> {
  const stored = await loadStoredStations();
  try {
    await initDb();
    const rows = await query<StationRow>(
      `SELECT id, stationName, printerName, printerPort, connection, printerType, charPerLine,
         flagDefault, flagAutocut
       FROM ms_station WHERE flagActive = 1 AND TRIM(printerPort) <> ''
       ORDER BY flagDefault DESC LIMIT 20`,
    );
    const stations = await withBindings(merge(rows.map(rowToStation), stored));
    return stations.length > 0 ? stations : stored;
  } catch {
    return stored;
  }
}

/**
 * Joins the printers of the database with the stored ones. A printer in both gets its terminal from
 * the stored list, and all else from the database.
 */
function merge(fromRows: PrinterStation[], stored: readonly PrinterStation[]): PrinterStation[] {
  const remaining = new Map(stored.filter(({ id }) => id).map((station) => [station.id, station]));
  const stations = fromRows
    .filter(({ id }) => id)
    .map((station) => {
      const copy = remaining.get(station.id);
      remaining.delete(station.id);
      return { ...station, ...bindingOf(copy) };
    });
  return [...stations, ...remaining.values()];
}

async function withBindings(stations: PrinterStation[]): Promise<PrinterStation[]> {
  const stored = await readMerchantSetting(...BINDINGS_SETTING);
  const bindings = readRecord(parseJson(stored?.value1 ?? ""));
  return stations.map((station) =>
    station.terminalCode ? station : { ...station, ...bindingOf(bindings[station.id]) },
  );
}

type Binding = Pick<PrinterStation, "terminalCode" | "branchId">;

/** The terminal and branch of a stored station, without empty fields. */
function bindingOf(record: unknown): Binding {
  const { terminalCode, branchId } = readRecord(record);
  return {
    ...(terminalCode ? { terminalCode: readText(terminalCode) } : {}),
    ...(branchId ? { branchId: readText(branchId) } : {}),
  };
}

export async function saveStations(stations: readonly PrinterStation[]): Promise<void> {
  await setJSON(STATIONS_KEY, stations);
  if (!getBranchId()) return;
  const bindings = stations
    .map((station) => [station.id, bindingOf(station)] as const)
    .filter(([id, binding]) => id && Object.keys(binding).length > 0);
  await logIfItFails("store the terminal of the printers", async () => {
    await initDb();
    await saveOwnSetting(...BINDINGS_SETTING, JSON.stringify(Object.fromEntries(bindings)));
  });
}

/** Doesn't change `flagActive`: a station that the backend has deactivated stays inactive. */
const UPDATE_ON_CONFLICT = `(id) DO UPDATE SET stationName = excluded.stationName,
  printerName = excluded.printerName, printerPort = excluded.printerPort,
  connection = excluded.connection, printerType = excluded.printerType,
  charPerLine = excluded.charPerLine, flagDefault = excluded.flagDefault,
  flagAutocut = excluded.flagAutocut, syncDate = NULL`;

/**
 * Stores a station in the database, and queues it for the backend. `saveStations` stores the list
 * that printing reads.
 */
export async function persistStation(station: PrinterStation): Promise<void> {
  if (!getBranchId()) return;
  await logIfItFails("save a printer", async () => {
    await initDb();
    const record = {
      id: station.id,
      stationName: station.name,
      printerName: station.name,
      printerPort: station.address,
      connection: station.conn,
      printerType: roleToPrinterType(station.role),
      charPerLine: station.cpl,
      flagDefault: station.isDefault ? 1 : 0,
      flagActive: 1,
      flagAutocut: station.autocut ? 1 : 0,
    };
    await insertRecords(getDb(), "ms_station", [record], { onConflict: UPDATE_ON_CONFLICT });
    await enqueueOutbox("ms_station", station.id, "update");
  });
}

export async function deleteStationRow(id: string): Promise<void> {
  if (!getBranchId()) return;
  await logIfItFails("delete a printer", async () => {
    await initDb();
    await run("DELETE FROM ms_station WHERE id = ?", [id]);
    await enqueueOutbox("ms_station", id, "delete");
  });
}
