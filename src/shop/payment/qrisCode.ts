import { isRefusedAsInvalid } from "../../backend/api/answers";
import { ApiPath } from "../../backend/api/apiPath";
import { isOnlineMode, requestWithShortTimeout } from "../../backend/api/requestResult";
import type { TextKey } from "../../base/i18n/lookup";
import { firstTextOrNumber, type JsonRecord, readRecord, readText } from "../../base/reading";
import { getGroupPaid } from "../sales/groupPaid";
import { isIssuedByTill } from "../sales/ids";
import { QRIS_ACQUIRERS } from "./qrisAcquirers";

/**
 * The reference of a QRIS payment. The QRIS screen shows it, and sends it to the backend each time
 * it asks whether the guest has paid. All payments of one amount have the same reference.
 */
export function qrisReference(amount: number): string {
  return `QRIS-${String((7 * amount + 123_456) % 1_000_000).padStart(6, "0")}`;
}

export function qrisAcquirerKey(amount: number): TextKey {
  const code = QRIS_ACQUIRERS[amount % QRIS_ACQUIRERS.length] ?? QRIS_ACQUIRERS[0];
  return `qris_acq_${code}`;
}

const PATTERN_SIDE = 21;
const FINDER_SIDE = 7;
const FINDERS = ["0,0", "0,2", "2,0"];

/**
 * The cells of the picture on the QRIS screen, row by row; true for a dark cell. The picture looks
 * like a QR code, but can't be scanned.
 */
export function qrisPattern(amount: number): readonly boolean[] {
  return Array.from({ length: PATTERN_SIDE * PATTERN_SIDE }, (_, cell) => {
    const row = Math.floor(cell / PATTERN_SIDE);
    const column = cell % PATTERN_SIDE;
    const corner = [row, column].map((place) => Math.floor(place / FINDER_SIDE)).join();
    return FINDERS.includes(corner)
      ? isDarkInFinder(row % FINDER_SIDE, column % FINDER_SIDE)
      : (31 * row + 17 * column + 13 * amount) % 7 < 3;
  });
}

function isDarkInFinder(row: number, column: number): boolean {
  const fromMiddle = Math.max(Math.abs(row - 3), Math.abs(column - 3));
  return fromMiddle !== 2;
}

export type QrisSale = { amount: number; clientId: string; salesNum: string };

const SIMULATED_ATTEMPTS = 3;

/**
 * Asks the backend whether the guest has paid. Returns null if there was no usable answer. The
 * first attempt has the number 1. In an app that was set up without a backend, the payment counts
 * as made from the third attempt on.
 */
export async function isQrisPaid(sale: QrisSale, attempt: number): Promise<boolean | null> {
  if (!isOnlineMode()) return attempt >= SIMULATED_ATTEMPTS;
  const { amount: total, salesNum } = sale;
  // Guests who share a bill pay under one client id. From the second payment on, this request adds
  // a number to that id, so that the first payment isn't taken for a later one.
  const { payCount } = await getGroupPaid(salesNum);
  const clientId = sale.clientId && payCount > 0 ? `${sale.clientId}-${payCount}` : sale.clientId;
  const fetchOrder = (bill: JsonRecord) =>
    requestWithShortTimeout(ApiPath.pushOrderView, {
      body: { refCode: qrisReference(total), total, ...bill },
    });
  let answer = await fetchOrder(clientId ? { clientId } : {});
  // Some backends refuse a request with a client id. The sales number also identifies the bill, but
  // not the shares of one bill.
  const isNumberEnough = clientId !== "" && salesNum !== "" && payCount === 0;
  if (isNumberEnough && answer.is === "refused" && isRefusedAsInvalid(answer)) {
    answer = await fetchOrder({ salesNum });
  }
  if (answer.is === "silent") return null;
  const order = readRecord(answer.is === "taken" && answer.data);
  // Two bills with the same amount have the same reference. The payment of one must not count for
  // the other.
  const isDifferent = (own: string, returned: string) =>
    own !== "" && returned !== "" && returned !== own;
  const returnedId = firstTextOrNumber([order], ["clientId", "client_id"]);
  if (isDifferent(clientId, returnedId)) return false;
  const returnedNumber = firstTextOrNumber([order], ["salesNum"]);
  // The backend may have given this bill a number of its own.
  if (returnedId === "" && isIssuedByTill(returnedNumber) && isDifferent(salesNum, returnedNumber))
    return false;
  return readText(order.status).trim().toUpperCase() === "PAID";
}
