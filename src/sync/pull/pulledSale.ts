/** Reads the client id and the status of a sale in the backend's answers. */

import { firstNonNull, type JsonRecord, readText } from "../../base/reading";
import { isAllRefunded, readRefund, readSaleStatus } from "../../shop/sales/backendStatus";
import { toColumnNumber, toColumnText } from "./columnValues";

/** Returns the client id of the sale; its number if the backend sends no client id. */
export function pulledClientIdOf(row: JsonRecord): string {
  return readText(firstNonNull(row, "client_id", "clientId")) || readText(row.salesNum);
}

/**
 * Returns the status of the sale; "paid" if the backend sends none. "paid" and "void" are returned
 * in lower case, because the app doesn't recognise them otherwise and would treat a paid sale as
 * open. A sale is void if all of it was refunded, and what is left after a refund of some dishes is
 * paid. `hasRefund`: whether this device knows that some dishes were refunded.
 */
export function saleStatusOf(row: JsonRecord, hasRefund = false): string {
  const status = toColumnText(row.status) ?? "paid";
  const refund = readRefund([status], toColumnNumber(row.grandTotal, Number.NaN));
  if (isAllRefunded(refund, hasRefund)) return "void";
  return refund === "none" ? readSaleStatus(status) : "paid";
}
