/** A document that waits in the database, and how older versions of the app wrote one. */

import { isRecord, parseJson, readRecord, readText } from "../../base/reading";
import { fromBase64 } from "./bytes";
import type { KitchenTicketPrint } from "./documents";

const KINDS = ["receipt", "kitchen", "queue", "raw"] as const;
export type PrintKind = (typeof KINDS)[number];

/** The kitchen ticket that a document shows, and what it says of it; older versions of the app kept no words. */
export type TicketOnPaper = {
  id: string;
  salesNum: string;
  /** How far the device's clock was ahead of the merchant's, if anybody knew. */
  clockLead?: number | undefined;
  content?: KitchenTicketPrint;
};

/** What stands in the column `target` beside the document. */
export type JobEnvelope = {
  /** The id of the station that it was made for; empty where there was none. */
  station: string;
  /** The station's name, by which one is found that was set up anew. */
  name: string;
  kind: PrintKind;
  /** For people who look into the database. */
  label: string;
  ticket?: TicketOnPaper;
  retries: number;
};

export function readEnvelope(stored: string | null): JobEnvelope {
  const text = readText(stored).trim();
  const isJson = text.startsWith("{");
  const { station, name, kind, label, ticket, retries } = isJson
    ? readRecord(parseJson(text))
    : readRecord({ name: text });
  const { id, salesNum, clockLead, content } = readRecord(ticket);
  const more = {
    ...(typeof clockLead === "number" && { clockLead }),
    ...(isRecord(content) && { content: content as KitchenTicketPrint }),
  };
  return {
    station: textOf(station),
    name: textOf(name),
    kind: kind === "queue-slip" ? "queue" : (KINDS.find((each) => each === kind) ?? "raw"),
    label: textOf(label),
    ...(id || salesNum ? { ticket: { id: textOf(id), salesNum: textOf(salesNum), ...more } } : {}),
    retries: typeof retries === "number" ? Math.max(0, Math.floor(retries)) : 0,
  };
}

const textOf = (value: unknown) => (typeof value === "string" ? value : "");

/** Nothing for what can't be read. */
export function readPayload(stored: string | null): Uint8Array {
  const text = readText(stored).trim();
  try {
    return fromBase64(text.startsWith("{") ? readText(readRecord(parseJson(text)).bytesB64) : text);
  } catch {
    return new Uint8Array();
  }
}
