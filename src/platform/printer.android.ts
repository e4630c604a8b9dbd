import { requireOptionalNativeModule } from "expo";
import { AppRegistry, PermissionsAndroid, Platform } from "react-native";
import type { Permissions, PrinterModule, PrintOverNetwork, PrintTarget } from "./printer.types";

type NativeModule = Omit<PrinterModule, "openDrawer"> & {
  printLan: (host: string, port: number, data: string, timeoutMs: number) => Promise<number>;
};

const native = requireOptionalNativeModule<NativeModule>("TamboruPrinter");

/**
 * A task that never ends by itself. `KeepAliveService` starts and ends it, because timers run in
 * the background only while such a task does.
 */
AppRegistry.registerHeadlessTask("KeepAlive", () => () => new Promise(() => {}));

export const permissions: Permissions = {
  systemVersion: Number(Platform.Version),
  request: async (permission) => {
    const answer = await PermissionsAndroid.request(PermissionsAndroid.PERMISSIONS[permission]);
    return answer === PermissionsAndroid.RESULTS.GRANTED;
  },
  has: (permission) => PermissionsAndroid.check(PermissionsAndroid.PERMISSIONS[permission]),
};

/** null if the build lacks the native module. */
export const printOverNetwork: PrintOverNetwork | null =
  native &&
  (async (host, port, data, timeoutMs) => {
    await native.printLan(host, port, data, timeoutMs);
  });

export const printerModule: Partial<PrinterModule> | null = native && {
  printBt: (address, data) => native.printBt(address, data),
  printBle: (address, data) => native.printBle(address, data),
  listBondedBt: async () => {
    // From Android 12 on, the list needs the user's permission.
    if (permissions.systemVersion >= 31) await permissions.request("BLUETOOTH_CONNECT");
    return native.listBondedBt();
  },
  scanBlePrinters: () => native.scanBlePrinters(),
  printUsb: (vendorId, productId, data) => native.printUsb(vendorId, productId, data),
  requestUsbPermission: (vendorId, productId) => native.requestUsbPermission(vendorId, productId),
  listUsbDevices: () => native.listUsbDevices(),
  openDrawer: async (target) => {
    await sendDrawerPulse(JSON.parse(target));
    return true;
  },
  startWsService: () => native.startWsService(),
  stopWsService: () => native.stopWsService(),
};

/**
 * Printer commands as base64. They initialise the printer, then open the cash drawer that is
 * connected to it.
 */
const DRAWER_PULSE = "G0AbcAAyyA==";
const DRAWER_TIMEOUT_MS = 15_000;

async function sendDrawerPulse(target: PrintTarget): Promise<void> {
  switch (target.transport) {
    case "lan":
      await printOverNetwork?.(target.host, target.port || 9100, DRAWER_PULSE, DRAWER_TIMEOUT_MS);
      return;
    case "bt":
      await printerModule?.printBt?.(target.address, DRAWER_PULSE);
      return;
    case "ble":
      await printerModule?.printBle?.(target.address, DRAWER_PULSE);
      return;
    case "usb":
      await native?.printUsb(target.vendorId ?? 0, target.productId ?? 0, DRAWER_PULSE);
      return;
    default:
      throw new Error("no drawer there");
  }
}
