import { readRecord, readText } from "../src/base/reading";
import { type PrintedPart, parsePrintData } from "./paper";
import { ok, type Route, refuse } from "./route";

/** The shop's printers. Each address to which a till prints has one. */
export type Printers = ReturnType<typeof createPrinters>;

/** A printed document. `address`: the printer's, such as "192.168.1.60:9100". */
export type PrintedDocument = { address: string; parts: PrintedPart[] };

export function createPrinters() {
  /** Whether each printer is on, by address. Printers are added when they are first used. */
  const printers = new Map<string, boolean>();
  const papers: PrintedDocument[] = [];
  return {
    /**
     * All printed documents, oldest first. Data that print nothing, such as a connection test, are
     * left out.
     */
    papers,
    list: () => Array.from(printers, ([address, isOn]) => ({ address, isOn })),
    /** Switches a printer off: printing on it fails until it is on again. */
    turnOff(address: string): void {
      printers.set(address, false);
    },
    turnOn(address: string): void {
      printers.set(address, true);
    },
    /**
     * Prints on the printer with this address. Returns false if it is off. Throws if the data are
     * incomplete or contain something that the app never sends.
     */
    print(address: string, bytes: Uint8Array): boolean {
      const isOn = printers.get(address) ?? true;
      printers.set(address, isOn);
      const parts = isOn ? parsePrintData(bytes) : [];
      if (parts.length > 0) papers.push({ address, parts });
      return isOn;
    },
  };
}

/**
 * The routes for printing from a browser, which can't reach a printer itself, and for switching
 * printers on and off. Nothing is sent to the printer's real address.
 */
export const printerRoutes = (printers: Printers): Route[] => [
  {
    method: "POST",
    path: "demo/printer",
    handle({ body }) {
      const { host, port, data } = readRecord(body);
      const address = `${readText(host)}:${readText(port)}`;
      if (!URL.canParse(`http://${address}`)) {
        return refuse(400, "ADDRESS_INVALID", `${address} is no address`);
      }
      const bytes = Buffer.from(readText(data), "base64");
      try {
        if (printers.print(address, bytes)) return ok({ bytes: bytes.length });
      } catch (error) {
        const message = error instanceof Error ? error.message : String(error);
        return refuse(400, "COMMAND_UNKNOWN", message);
      }
      return refuse(503, "PRINTER_OFF", `${address} doesn't answer`);
    },
  },
  {
    method: "POST",
    path: "demo/printer/switch",
    handle({ body }) {
      const { address, isOn } = readRecord(body);
      if (isOn) printers.turnOn(readText(address));
      else printers.turnOff(readText(address));
      return ok({ address, isOn });
    },
  },
];
