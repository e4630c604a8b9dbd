/**
 * Which station prints what. A station that is bound to another terminal is never used, and those of this
 * terminal come before those that belong to nobody. The list is read anew for each document.
 */

import { readText } from "../../base/reading";
import { getTerminal } from "../../session/binding";
import { type PrinterStation, printingTarget, type StationRole } from "./station";
import { readStationList } from "./stations";
import type { PrintTarget } from "./transport";

export type StationChoice = {
  id: string;
  target: PrintTarget;
  name: string;
  cols: 32 | 48;
  autocut?: boolean;
  role: StationRole;
};

type Stations = readonly PrinterStation[];

/** The own stations, and then the same together with those that belong to nobody. */
async function listUsable(): Promise<[own: Stations, usable: Stations]> {
  const here = bindingOf(getTerminal());
  const isOwn = (station: PrinterStation) => {
    const bound = bindingOf(station);
    const isSameBranch = !bound.branch || !here.branch || bound.branch === here.branch;
    return bound.code !== "" && bound.code === here.code && isSameBranch;
  };
  const stations = await readStationList();
  return [
    stations.filter(isOwn),
    stations.filter((station) => isOwn(station) || bindingOf(station).code === ""),
  ];
}

const bindingOf = (record: { terminalCode?: string; branchId?: string }) => ({
  code: readText(record.terminalCode).trim().toUpperCase(),
  branch: readText(record.branchId).trim(),
});

/** null for a station without an address. */
function choose(station: PrinterStation | undefined): StationChoice | null {
  const target = station && printingTarget(station);
  if (!station || !target) return null;
  const { id, name, cpl, autocut, role } = station;
  return { id, target, name, cols: cpl === 48 ? 48 : 32, autocut, role };
}

/** What the stations are asked for a receipt, one after the other. */
const PREFERENCES: readonly ((station: PrinterStation) => boolean)[] = [
  ({ isDefault, connected }) => isDefault && connected,
  ({ isDefault }) => isDefault,
  ({ role }) => role === "Kasir",
  () => true,
];

/** The one for receipts. None of these rejects. */
export function defaultStation(): Promise<StationChoice | null> {
  return find((lists) =>
    lists
      .flatMap((stations) => PREFERENCES.map((fits) => choose(stations.find(fits))))
      .find((choice) => choice !== null),
  );
}

/** For a key such as "Dapur", "bar" or the id of a station. One without an address ends the search. */
export function kitchenStation(key: string): Promise<StationChoice | null> {
  const wanted = key.trim().toLowerCase();
  const role = kitchenRoleOf(wanted);
  return find((lists) => {
    const found = lists
      .map(
        (stations) =>
          stations.find(({ id }) => id.toLowerCase() === wanted) ??
          stations.find((station) => station.role.toLowerCase() === role) ??
          stations.find(({ id }) => role && id.toLowerCase().includes(role)),
      )
      .find((station) => station !== undefined);
    return choose(found);
  });
}

function kitchenRoleOf(key: string): "checker" | "label" | "dapur" | undefined {
  if (key.includes("check")) return "checker";
  if (key.includes("label")) return "label";
  return /dapur|kitchen|bar/.test(key) ? "dapur" : undefined;
}

/** By its id, else by its name. */
export function stationByKey(key: string): Promise<StationChoice | null> {
  const wanted = key.trim().toLowerCase();
  return find(([, usable]) =>
    wanted === ""
      ? null
      : choose(
          usable.find(({ id }) => id.toLowerCase() === wanted) ??
            usable.find(({ name }) => name.trim().toLowerCase() === wanted),
        ),
  );
}

/**
 * For a document that has waited: the station that it was made for, wherever its printer is by now. While that one
 * has no address, no other takes its place.
 */
export async function stationOfJob(job: {
  station: string;
  name: string;
  kind: string;
}): Promise<StationChoice | null> {
  const [, usable] = await listUsable();
  const own = usable.find(({ id }) => id === job.station);
  return own ? choose(own) : resolveDrainTarget(job);
}

/** Where a waiting document goes whose station is gone. Tickets never end up at the cashier's. */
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

async function find(
  search: (lists: [own: Stations, usable: Stations]) => StationChoice | null | undefined,
): Promise<StationChoice | null> {
  try {
    return search(await listUsable()) ?? null;
  } catch {
    // A record of an older version that lacks something.
    return null;
  }
}
