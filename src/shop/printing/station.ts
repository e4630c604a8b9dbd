import type { SqlValue } from "../../base/db/database";
import { type TextKey, tr } from "../../base/i18n/lookup";
import { readNumber, readText } from "../../base/reading";
import { type Cols, readCols } from "./commands";
import type { PrintTarget } from "./transport";

export const STATION_ROLES = ["Kasir", "Dapur", "Checker", "Label"] as const;
export type StationRole = (typeof STATION_ROLES)[number];

/**
 * How the printer is connected. "Bluetooth" is classic Bluetooth or Bluetooth LE, which the address
 * tells. "Star" is USB.
 */
export const STATION_CONNECTIONS = ["Bluetooth", "LAN", "Star"] as const;
type StationConnection = (typeof STATION_CONNECTIONS)[number];

/** A printer with its settings on this device. */
export type PrinterStation = {
  id: string;
  name: string;
  role: StationRole;
  conn: StationConnection;
  /**
   * The printer's address: "192.168.1.60:9100" in a network, "483/570" for USB, "AA:BB:…" for
   * Bluetooth, "BLE:AA:BB:…" for Bluetooth LE. May be empty.
   */
  address: string;
  /** The number of characters in a line. Stored under this name; elsewhere it is called `cols`. */
  cpl: Cols;
  autocut: boolean;
  /** The primary station, which prints the receipts. */
  isDefault: boolean;
  /**
   * A test print has worked, or the user has marked the printer as connected. It doesn't mean that
   * a connection is open now. The printers screen may reset it when it is opened.
   */
  connected: boolean;
  /** The only terminal that may use this printer; if missing, all terminals may. */
  terminalCode?: string;
  branchId?: string;
};

/** The roles as they are stored in the database. Any other stored value counts as "Kasir". */
const PRINTER_TYPES: Readonly<Record<StationRole, string>> = {
  Kasir: "receipt",
  Dapur: "kitchen",
  Checker: "checker",
  Label: "label",
};

export function roleToPrinterType(role: StationRole): string {
  return PRINTER_TYPES[role];
}

const ROLE_NAMES: Readonly<Record<StationRole, TextKey>> = {
  Kasir: "printers.role_kasir",
  Dapur: "printers.role_dapur",
  Checker: "printers.role_checker",
  Label: "printers.role_label",
};

export function roleLabel(role: StationRole): string {
  return tr(ROLE_NAMES[role] ?? ROLE_NAMES.Label);
}

export type StationRow = Record<
  | "id"
  | "stationName"
  | "printerName"
  | "printerPort"
  | "connection"
  | "printerType"
  | "charPerLine"
  | "flagDefault"
  | "flagAutocut",
  SqlValue
>;

export function rowToStation(row: StationRow): PrinterStation {
  const id = readText(row.id);
  const type = readText(row.printerType).trim().toLowerCase();
  const connection = readText(row.connection).trim();
  return {
    id,
    name: readText(row.stationName ?? row.printerName ?? id).trim() || id,
    role: STATION_ROLES.find((role) => roleToPrinterType(role) === type) ?? "Kasir",
    conn: STATION_CONNECTIONS.find((conn) => conn === connection) ?? "Bluetooth",
    address: readText(row.printerPort).trim(),
    cpl: readCols(Number(row.charPerLine)),
    autocut: Number(row.flagAutocut ?? 1) !== 0,
    isDefault: Number(row.flagDefault ?? 0) !== 0,
    connected: false,
  };
}

type PrinterAddress = Pick<PrinterStation, "conn" | "address">;

/** Returns the printer's connection data. Returns null if the address is missing or invalid. */
export function stationTarget({ conn, address }: PrinterAddress): PrintTarget | null {
  if (conn === "LAN") {
    const [host = "", port] = address.split(":");
    return host.trim()
      ? { transport: "lan", host: host.trim(), port: readNumber(port) || 9100 }
      : null;
  }
  if (conn === "Star") {
    const [, vendorId, productId] = /(\d+)\s*\/\s*(\d+)/.exec(address) ?? [];
    return productId
      ? { transport: "usb", vendorId: Number(vendorId), productId: Number(productId) }
      : null;
  }
  const [, ble] = /^ble:(.*)$/i.exec(address.trim()) ?? [];
  const mac = (ble ?? address).trim();
  return mac ? { transport: ble === undefined ? "bt" : "ble", address: mac } : null;
}

/**
 * Returns the connection data of a printer for receipts and tickets. For a USB station without ids,
 * that is the first USB printer. Returns null if a network or Bluetooth station has no valid
 * address.
 */
export function stationTargetOrAnyUsb(station: PrinterAddress): PrintTarget | null {
  const target = stationTarget(station);
  return (
    target ?? (station.conn === "Star" ? { transport: "usb", vendorId: 0, productId: 0 } : null)
  );
}
