/** What the backend says of a sale. */

import { firstNonNull, type JsonRecord, readText } from "../../base/reading";
import { toText } from "./columnValues";

export function clientIdOf(row: JsonRecord): string {
  return readText(firstNonNull(row, "client_id", "clientId")) || readText(row.salesNum);
}

/** The device knows two words in small letters alone: in capitals a paid sale would be open. */
export function saleStatus(row: JsonRecord): string {
  const status = toText(row.status) ?? "paid";
  return /^(paid|void)$/i.test(status) ? status.toLowerCase() : status;
}
