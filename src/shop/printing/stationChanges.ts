/** Changes the list of stations for the printers screen. */

import { uniqueTimestamp } from "../../base/ids";
import { ESC_COLS } from "./commands";
import type { PrinterStation } from "./station";

type NewStation = Pick<PrinterStation, "name" | "role" | "conn" | "address">;

/** Adds a station. The first one becomes the primary station, which prints the receipts. */
export function addStation(
  stations: readonly PrinterStation[],
  { name, role, conn, address }: NewStation,
): PrinterStation[] {
  const station: PrinterStation = {
    id: `st-${uniqueTimestamp()}`,
    name: name.trim(),
    role,
    conn,
    address,
    cpl: ESC_COLS,
    autocut: true,
    isDefault: stations.length === 0,
    connected: false,
  };
  return [...stations, station];
}

/** Makes the station with this id the only primary one, which prints the receipts. */
export function setPrimaryStation(
  stations: readonly PrinterStation[],
  id: string,
): PrinterStation[] {
  return stations.map((station) => ({ ...station, isDefault: station.id === id }));
}

/**
 * Gives the primary station the address of a printer that was found. If there is no primary
 * station, the first one becomes it.
 */
export function setAddressOfPrimaryStation(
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
