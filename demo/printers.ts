import { readRecord, readText } from "../src/base/reading";
import { type PaperPart, readPaper } from "./paper";
import { ok, type Route, refuse } from "./route";

/** The printers of the shop: whatever address a till sends to, one stands there. */
export type Printers = ReturnType<typeof createPrinters>;

/** The address is that of the printer, such as "192.168.1.60:9100". */
export type Paper = { address: string; parts: PaperPart[] };

export function createPrinters() {
  /** Whether each is on, in the order in which they were first heard of. */
  const printers = new Map<string, boolean>();
  const papers: Paper[] = [];
  return {
    /** All that has come out, oldest first. What prints nothing, such as a test of the line, is missing. */
    papers,
    list: () => Array.from(printers, ([address, isOn]) => ({ address, isOn })),
    /** Until it is on again, whatever is sent to it fails. */
    turnOff(address: string): void {
      printers.set(address, false);
    },
    turnOn(address: string): void {
      printers.set(address, true);
    },
    /** False when the printer is off. Throws when the bytes are none that the app may send. */
    print(address: string, bytes: Uint8Array): boolean {
      const isOn = printers.get(address) ?? true;
      printers.set(address, isOn);
      const parts = isOn ? readPaper(bytes) : [];
      if (parts.length > 0) papers.push({ address, parts });
      return isOn;
    },
  };
}

/** Takes what a browser can't send to a printer itself. Nothing is passed on to the address. */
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
