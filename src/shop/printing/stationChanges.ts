/** What the printers screen does to the list of stations. */

import { uniqueMs } from "../../base/ids";
import type { PrinterStation } from "./station";

type NewStation = Pick<PrinterStation, "name" | "role" | "conn" | "address">;

/** The first one is the primary station. */
export function addStation(
  stations: readonly PrinterStation[],
  { name, role, conn, address }: NewStation,
): PrinterStation[] {
  const station: PrinterStation = {
    id: `st-${uniqueMs()}`,
    name: name.trim(),
    role,
    conn,
    address,
    cpl: 32,
    autocut: true,
    isDefault: stations.length === 0,
    connected: false,
  };
  return [...stations, station];
}

export function makePrimary(stations: readonly PrinterStation[], id: string): PrinterStation[] {
  return stations.map((station) => ({ ...station, isDefault: station.id === id }));
}

/** Gives the primary stations a printer that was found; where there is none, the first becomes one. */
export function putOnPrimary(
  stations: readonly PrinterStation[],
  printer: Pick<PrinterStation, "conn" | "address">,
): PrinterStation[] {
  const hasPrimary = stations.some(({ isDefault }) => isDefault);
  return stations.map((station, index) =>
    station.isDefault || (!hasPrimary && index === 0)
      ? { ...station, ...printer, isDefault: true }
      : station,
  );
}
