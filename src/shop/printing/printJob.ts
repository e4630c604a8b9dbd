/** Reads the documents in the print queue, also those that older app versions have stored. */

import { isRecord, parseJson, readRecord, readText } from "../../base/reading";
import { fromBase64 } from "./bytes";
import type { KitchenTicketPrint } from "./documents";

const KINDS = ["receipt", "kitchen", "queue", "raw"] as const;
export type PrintKind = (typeof KINDS)[number];

/** The kitchen ticket of a document. Documents of older app versions have no `content`. */
export type QueuedTicket = {
  id: string;
  salesNum: string;
  /**
   * How many milliseconds the device's clock was ahead of the backend's when the document was made;
   * missing if unknown.
   */
  clockLead?: number | undefined;
  content?: KitchenTicketPrint;
};

/** The details of a queued document, stored as JSON in the column `target`. */
export type PrintJobDetails = {
  /** The id of the station for which the document was made; empty if there was none. */
  station: string;
  /**
   * The station's name. It is used if the station was deleted and created again with another id.
   */
  name: string;
  kind: PrintKind;
  /** A name for the document. Only shown to people who look into the database. */
  label: string;
  ticket?: QueuedTicket;
  retries: number;
};

export function readPrintJobDetails(stored: string | null): PrintJobDetails {
  const text = readText(stored).trim();
  const isJson = text.startsWith("{");
  const { station, name, kind, label, ticket, retries } = isJson
    ? readRecord(parseJson(text))
    : readRecord({ name: text });
  const { id, salesNum, clockLead, content } = readRecord(ticket);
  const optionalFields = {
    ...(typeof clockLead === "number" && { clockLead }),
    ...(isRecord(content) && { content: content as KitchenTicketPrint }),
  };
  return {
    station: textOrEmpty(station),
    name: textOrEmpty(name),
    kind: kind === "queue-slip" ? "queue" : (KINDS.find((each) => each === kind) ?? "raw"),
    label: textOrEmpty(label),
    ...(id || salesNum
      ? { ticket: { id: textOrEmpty(id), salesNum: textOrEmpty(salesNum), ...optionalFields } }
      : {}),
    retries: typeof retries === "number" ? Math.max(0, Math.floor(retries)) : 0,
  };
}

const textOrEmpty = (value: unknown) => (typeof value === "string" ? value : "");

/** Decodes a stored document. Returns no bytes if it can't be read. */
export function decodeDocument(stored: string | null): Uint8Array {
  const text = readText(stored).trim();
  try {
    return fromBase64(text.startsWith("{") ? readText(readRecord(parseJson(text)).bytesB64) : text);
  } catch {
    return new Uint8Array();
  }
}
