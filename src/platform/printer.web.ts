import { buildSettings } from "./buildSettings";
import type { Permissions, PrinterModule, PrintOverNetwork } from "./printer.types";

const { printerUrl } = buildSettings;

/** Sends the document to the server, which prints it. null if the server doesn't offer that. */
export const printOverNetwork: PrintOverNetwork | null = printerUrl
  ? async (host, port, data, timeoutMs) => {
      const signal = AbortSignal.timeout(timeoutMs);
      const body = JSON.stringify({ host, port, data });
      const answer = await fetch(printerUrl, { method: "POST", body, signal }).catch((error) => {
        throw signal.aborted ? new Error("tcp timeout") : error;
      });
      if (answer.ok) return;
      const { message } = await answer.json().catch(() => ({}));
      throw new Error(message || `HTTP ${answer.status}`);
    }
  : null;

export const printerModule: Partial<PrinterModule> | null = null;

export const permissions: Permissions = {
  systemVersion: 0,
  request: async () => false,
  has: async () => false,
};
