/**
 * Calls the app's own Android module for printers. Without the module, and after an error, the
 * functions return an empty or false result.
 */

import { permissions, printerModule } from "../../platform/printer";
import type {
  FoundPrinter,
  PrinterModule,
  PrinterPermission,
  UsbDevice,
} from "../../platform/printer.types";

export function getPrinterModule(): Partial<PrinterModule> | null {
  return typeof printerModule?.printBt === "function" ? printerModule : null;
}

export function hasNativePrinter(): boolean {
  return getPrinterModule() !== null;
}

async function callModule<T>(
  fallback: T,
  call: (module: Partial<PrinterModule>) => Promise<T> | undefined,
): Promise<T> {
  try {
    const module = getPrinterModule();
    return (module && (await call(module))) ?? fallback;
  } catch {
    return fallback;
  }
}

/** Lists the Bluetooth printers that are paired with the tablet. */
export function listBondedBtPrinters(): Promise<FoundPrinter[]> {
  return callModule([], (module) => module.listBondedBt?.());
}

/**
 * Searches for Bluetooth LE printers that are switched on. Asks the user for the Android
 * permissions that this needs.
 */
export function listBlePrinters(): Promise<FoundPrinter[]> {
  return callModule([], async ({ scanBlePrinters }) =>
    scanBlePrinters && (await requestScanPermissions()) ? scanBlePrinters() : [],
  );
}

async function requestScanPermissions(): Promise<boolean> {
  const needed: PrinterPermission[] =
    permissions.systemVersion >= 31
      ? ["BLUETOOTH_SCAN", "BLUETOOTH_CONNECT"]
      : ["ACCESS_FINE_LOCATION"];
  for (const permission of needed) {
    if (!(await permissions.request(permission))) return false;
  }
  return true;
}

export function listUsbDevices(): Promise<UsbDevice[]> {
  return callModule([], (module) => module.listUsbDevices?.());
}

export function requestUsbPermission(vendorId: number, productId: number): Promise<boolean> {
  return callModule(false, (module) => module.requestUsbPermission?.(vendorId, productId));
}

/**
 * Starts or ends the service that keeps the app running in the background, so that live messages
 * still arrive.
 */
export function setWsForeground(on: boolean): Promise<unknown> {
  return callModule<unknown>(false, (module) =>
    on ? module.startWsService?.() : module.stopWsService?.(),
  );
}
