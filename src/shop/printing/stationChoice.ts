/**
 * Chooses the station that prints a document. Stations of other terminals are never used. Unless a
 * document names its station, this terminal's own stations come before those that belong to no
 * terminal.
 */

import { readText } from "../../base/reading";
import { getTerminal } from "../../session/binding";
import { type Cols, readCols } from "./commands";
import { type PrinterStation, type StationRole, stationTargetOrAnyUsb } from "./station";
import { loadStoredStations } from "./stations";
import type { PrintTarget } from "./transport";

export type StationChoice = {
  id: string;
  target: PrintTarget;
  name: string;
  cols: Cols;
  autocut?: boolean;
  role: StationRole;
};

type Stations = readonly PrinterStation[];

/**
 * `own`: the stations of this terminal. `usable`: these and the ones that belong to no terminal.
 */
async function loadUsableStations(): Promise<[own: Stations, usable: Stations]> {
  const thisTerminal = bindingOf(getTerminal());
  const isOwn = (station: PrinterStation) => {
    const bound = bindingOf(station);
    const isSameBranch =
      !bound.branch || !thisTerminal.branch || bound.branch === thisTerminal.branch;
    return bound.code !== "" && bound.code === thisTerminal.code && isSameBranch;
  };
  const stations = await loadStoredStations();
  return [
    stations.filter(isOwn),
    stations.filter((station) => isOwn(station) || bindingOf(station).code === ""),
  ];
}

const bindingOf = (record: { terminalCode?: string; branchId?: string }) => ({
  code: readText(record.terminalCode).trim().toUpperCase(),
  branch: readText(record.branchId).trim(),
});

/**
 * Returns what printing needs to know of a station. Returns null if it is a network or Bluetooth
 * printer without a valid address.
 */
function toStationChoice(station: PrinterStation | undefined): StationChoice | null {
  const target = station && stationTargetOrAnyUsb(station);
  if (!station || !target) return null;
  const { id, name, cpl, autocut, role } = station;
  return { id, target, name, cols: readCols(cpl), autocut, role };
}

/** The conditions for the receipt printer. A station that meets an earlier one is preferred. */
const RECEIPT_PREFERENCES: readonly ((station: PrinterStation) => boolean)[] = [
  ({ isDefault, connected }) => isDefault && connected,
  ({ isDefault }) => isDefault,
  ({ role }) => role === "Kasir",
  () => true,
];

/**
 * Finds the station for receipts: the primary one, else one with the role "Kasir", else the first
 * in the list. Searches this terminal's own stations first, then those that belong to no terminal.
 * Returns null if these lack the address that a network or Bluetooth printer needs. Further
 * stations aren't tried. Never rejects.
 */
export function defaultStation(): Promise<StationChoice | null> {
  return searchStations((lists) =>
    lists
      .flatMap((stations) =>
        RECEIPT_PREFERENCES.map((isPreferred) => toStationChoice(stations.find(isPreferred))),
      )
      .find((choice) => choice !== null),
  );
}

/**
 * Finds the station for kitchen tickets. `key`: the id of a station, or a word such as "dapur" or
 * "bar". Returns null if there is none. Also returns null if the station that was found needs an
 * address and has none: no other station is used instead.
 */
export function kitchenStation(key: string): Promise<StationChoice | null> {
  const wanted = key.trim().toLowerCase();
  const role = kitchenRoleOf(wanted);
  return searchStations((lists) => {
    const found = lists
      .map(
        (stations) =>
          stations.find(({ id }) => id.toLowerCase() === wanted) ??
          stations.find((station) => station.role.toLowerCase() === role) ??
          stations.find(({ id }) => role && id.toLowerCase().includes(role)),
      )
      .find((station) => station !== undefined);
    return toStationChoice(found);
  });
}

function kitchenRoleOf(key: string): "checker" | "label" | "dapur" | undefined {
  if (key.includes("check")) return "checker";
  if (key.includes("label")) return "label";
  return /dapur|kitchen|bar/.test(key) ? "dapur" : undefined;
}

/** Finds a station by its id, else by its name, among those that this terminal may use. */
export function stationByKey(key: string): Promise<StationChoice | null> {
  const wanted = key.trim().toLowerCase();
  return searchStations(([, usable]) =>
    wanted === ""
      ? null
      : toStationChoice(
          usable.find(({ id }) => id.toLowerCase() === wanted) ??
            usable.find(({ name }) => name.trim().toLowerCase() === wanted),
        ),
  );
}

/**
 * Finds the station for a queued document: the one for which it was made. If that was deleted or
 * belongs to another terminal now, or if there was none, finds another one. Returns null if the
 * station only lacks an address now.
 */
export async function findStationOfJob(job: {
  station: string;
  name: string;
  kind: string;
}): Promise<StationChoice | null> {
  const [, usable] = await loadUsableStations();
  const own = usable.find(({ id }) => id === job.station);
  return own ? toStationChoice(own) : resolveDrainTarget(job);
}

/**
 * Finds a station for a document that has none, for example because its station was deleted: the
 * station called `name`, else one that fits `kind`. For a kitchen ticket, that is a kitchen,
 * checker or label printer.
 */
export async function resolveDrainTarget({
  name,
  kind,
}: {
  name: string;
  kind: string;
}): Promise<StationChoice | null> {
  const named = await stationByKey(name);
  if (kind !== "kitchen") return named ?? defaultStation();
  if (named && named.role !== "Kasir") return named;
  return (
    (await kitchenStation("dapur")) ??
    (await kitchenStation("checker")) ??
    (await kitchenStation("label"))
  );
}

async function searchStations(
  search: (lists: [own: Stations, usable: Stations]) => StationChoice | null | undefined,
): Promise<StationChoice | null> {
  try {
    return search(await loadUsableStations()) ?? null;
  } catch {
    // A station that an older app version has stored may lack a field.
    return null;
  }
}
