/** Reads the client id and the status of a sale in the backend's answers. */

import { firstNonNull, type JsonRecord, readText } from "../../base/reading";
import { toColumnText } from "./columnValues";

/** Returns the client id of the sale; its number if the backend sends no client id. */
export function pulledClientIdOf(row: JsonRecord): string {
  return readText(firstNonNull(row, "client_id", "clientId")) || readText(row.salesNum);
}

/**
 * Returns the status of the sale; "paid" if the backend sends none. "paid" and "void" are returned
 * in lower case, because the app doesn't recognise them otherwise and would treat a paid sale as
 * open.
 */
export function saleStatusOf(row: JsonRecord): string {
  const status = toColumnText(row.status) ?? "paid";
  return /^(paid|void)$/i.test(status) ? status.toLowerCase() : status;
}
