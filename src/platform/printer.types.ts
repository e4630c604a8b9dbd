/**
 * The printer that gets a document. A network printer's port is 9100 if missing. For USB, the first
 * printer is used if both ids are 0 or missing.
 */
export type PrintTarget =
  | { transport: "lan"; host: string; port?: number }
  | { transport: "bt" | "ble"; address: string }
  | { transport: "usb"; vendorId?: number; productId?: number }
  /** No printer: the document is added to a list in memory. */
  | { transport: "loopback" };

/** A Bluetooth device that was found. It may be something else than a printer. */
export type FoundPrinter = { name: string; mac: string };

export type UsbDevice = { name: string; vendorId: number; productId: number };

/**
 * The functions for printers, without printing over the network. Most are those of the app's own
 * Android module, `TamboruPrinter`. Documents are passed as base64. The print functions return how
 * many bytes were sent. Any call may reject, but none waits for ever for a printer.
 */
export type PrinterModule = {
  printBt: (address: string, data: string) => Promise<number>;
  printBle: (address: string, data: string) => Promise<number>;
  /** Rejects with "USB_NO_PERMISSION" until the user has allowed the app to use the printer. */
  printUsb: (vendorId: number, productId: number, data: string) => Promise<number>;
  /**
   * Asks the user whether the app may use the printer. Returns false only if they refuse: rejects if
   * they don't answer within a minute, or if the printer isn't connected.
   */
  requestUsbPermission: (vendorId: number, productId: number) => Promise<boolean>;
  /** Asks the user for the permission that the list needs. */
  listBondedBt: () => Promise<FoundPrinter[]>;
  scanBlePrinters: () => Promise<FoundPrinter[]>;
  listUsbDevices: () => Promise<UsbDevice[]>;
  /** `target`: a `PrintTarget` as JSON. */
  openDrawer: (target: string) => Promise<boolean>;
  /**
   * Keeps the app running in the background, so that live messages still arrive and timers go on.
   */
  startWsService: () => Promise<unknown>;
  stopWsService: () => Promise<unknown>;
};

/**
 * Sends a document to a network printer. `data`: the document as base64. Rejects if that fails or
 * takes longer than `timeoutMs`. After the timeout, the app sends nothing more, because the caller
 * may send the whole document again.
 */
export type PrintOverNetwork = (
  host: string,
  port: number,
  data: string,
  timeoutMs: number,
) => Promise<void>;

export type PrinterPermission = "BLUETOOTH_SCAN" | "BLUETOOTH_CONNECT" | "ACCESS_FINE_LOCATION";

export type Permissions = {
  /** Android's API level; 0 on other systems. */
  systemVersion: number;
  /**
   * Asks the user for this permission, unless they have given it or refused it for good. Returns
   * whether they allow it.
   */
  request: (permission: PrinterPermission) => Promise<boolean>;
  /** Whether the user has given this permission. Doesn't ask. */
  has: (permission: PrinterPermission) => Promise<boolean>;
};
