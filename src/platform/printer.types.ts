/** Where a document goes. Without a port it is 9100; 0 as both ids of a USB printer means the first one. */
export type PrintTarget =
  | { transport: "lan"; host: string; port?: number }
  | { transport: "bt" | "ble"; address: string }
  | { transport: "usb"; vendorId?: number; productId?: number }
  /** The journal in memory. */
  | { transport: "loopback" };

export type FoundPrinter = { name: string; mac: string };

export type UsbDevice = { name: string; vendorId: number; productId: number };

/**
 * The app's own Android module, `TamboruPrinter`. Documents are handed over as base64, and the answer is
 * how many bytes were sent. Any call may reject; none stays without an end.
 */
export type PrinterModule = {
  printBt: (address: string, data: string) => Promise<number>;
  printBle: (address: string, data: string) => Promise<number>;
  /** Rejects with "USB_NO_PERMISSION" until the user has allowed the app to use the device. */
  printUsb: (vendorId: number, productId: number, data: string) => Promise<number>;
  requestUsbPermission: (vendorId: number, productId: number) => Promise<boolean>;
  listBondedBt: () => Promise<FoundPrinter[]>;
  scanBlePrinters: () => Promise<FoundPrinter[]>;
  listUsbDevices: () => Promise<UsbDevice[]>;
  /** Takes a `PrintTarget` as JSON. */
  openDrawer: (target: string) => Promise<boolean>;
  /** Keeps the app alive behind others, with its live messages and timers. */
  startWsService: () => Promise<unknown>;
  stopWsService: () => Promise<unknown>;
};

/**
 * Sends base64 to a network printer. Rejects when the time is up, and then sends nothing any more: the
 * document will be sent again.
 */
export type PrintOverNetwork = (
  host: string,
  port: number,
  data: string,
  timeoutMs: number,
) => Promise<void>;

export type PrinterPermission = "BLUETOOTH_SCAN" | "BLUETOOTH_CONNECT" | "ACCESS_FINE_LOCATION";

export type Permissions = {
  /** Android's own count; 0 elsewhere. */
  systemVersion: number;
  /** Asks the user, unless the device knows their answer. */
  request: (permission: PrinterPermission) => Promise<boolean>;
};
