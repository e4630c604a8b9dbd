import { isRecord, parseJson, readRecord, readText } from "../../base/reading";
import { fromBase64 } from "./bytes";
import type { PrintTarget } from "./transport";

/** A document that waits in the database, and how older versions of the app wrote one. */

const KINDS = ["receipt", "kitchen", "queue", "raw"] as const;
export type PrintKind = (typeof KINDS)[number];

/** What stands in the column `target` beside the document. */
export type JobEnvelope = {
  /** null while nobody knows a printer for it. */
  target: PrintTarget | null;
  /** The station that it was meant for. */
  name: string;
  kind: PrintKind;
  /** For people who look into the database. */
  label: string;
  retries: number;
};

const TRANSPORTS: readonly PrintTarget["transport"][] = ["lan", "bt", "ble", "usb", "loopback"];

export function readEnvelope(stored: string | null): JobEnvelope {
  const text = readText(stored).trim();
  const isJson = text.startsWith("{");
  const { target, name, kind, label, retries } = isJson
    ? readRecord(parseJson(text))
    : readRecord({ name: text });
  return {
    target: isTarget(target) ? target : null,
    name: typeof name === "string" ? name : "",
    kind: kind === "queue-slip" ? "queue" : (KINDS.find((each) => each === kind) ?? "raw"),
    label: typeof label === "string" ? label : "",
    retries: typeof retries === "number" ? Math.max(0, Math.floor(retries)) : 0,
  };
}

function isTarget(value: unknown): value is PrintTarget {
  return isRecord(value) && TRANSPORTS.some((transport) => transport === value.transport);
}

/** Nothing for what can't be read. */
export function readPayload(stored: string | null): Uint8Array {
  const text = readText(stored).trim();
  try {
    return fromBase64(text.startsWith("{") ? readText(readRecord(parseJson(text)).bytesB64) : text);
  } catch {
    return new Uint8Array();
  }
}
