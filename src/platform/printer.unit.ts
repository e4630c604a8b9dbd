import { connect } from "node:net";
import type {
  Permissions,
  PrinterModule,
  PrinterPermission,
  PrintOverNetwork,
} from "./printer.types";

/** The native module. It has no functions until a test adds them. */
export const unitPrinterModule: Partial<PrinterModule> = {};

export const printerModule: Partial<PrinterModule> | null = unitPrinterModule;

/** Lets a test refuse permissions, and records which ones were requested. */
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
  has: async (permission) => !unitPermissions.refused.includes(permission),
};

/**
 * How long to wait until the printer closes the connection. A new connection would be refused
 * before that.
 */
const MAX_CLOSING_MS = 300;

export const printOverNetwork: PrintOverNetwork | null = (host, port, data, timeoutMs) =>
  new Promise((resolve, reject) => {
    const socket = connect({ host, port });
    const timer = setTimeout(() => socket.destroy(new Error("tcp timeout")), timeoutMs);
    socket.on("connect", () =>
      socket.end(Buffer.from(data, "base64"), () => {
        // The printer has the whole document now, so later errors don't matter.
        socket.on("close", resolve).setTimeout(MAX_CLOSING_MS, () => socket.destroy());
      }),
    );
    socket.on("error", reject);
    socket.on("close", () => clearTimeout(timer));
    socket.resume();
  });
