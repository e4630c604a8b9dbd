import { connect } from "node:net";
import type {
  Permissions,
  PrinterModule,
  PrinterPermission,
  PrintOverNetwork,
} from "./printer.types";

/** The module, without any operation until a test puts some in. */
export const unitPrinterModule: Partial<PrinterModule> = {};

export const printerModule: Partial<PrinterModule> | null = unitPrinterModule;

/** What a test decides on the user's behalf, and what the user was asked. */
export const unitPermissions = {
  refused: [] as PrinterPermission[],
  asked: [] as PrinterPermission[],
};

export const permissions: Permissions = {
  systemVersion: 0,
  request: async (permission) => {
    unitPermissions.asked.push(permission);
    return !unitPermissions.refused.includes(permission);
  },
};

export const printOverNetwork: PrintOverNetwork | null = (host, port, data, timeoutMs) =>
  new Promise((resolve, reject) => {
    const socket = connect({ host, port });
    const timer = setTimeout(() => socket.destroy(new Error("tcp timeout")), timeoutMs);
    socket.on("connect", () => socket.end(Buffer.from(data, "base64"), resolve));
    socket.on("error", reject);
    socket.on("close", () => clearTimeout(timer));
    socket.resume();
  });
