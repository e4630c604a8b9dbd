/** Creates the ids of sales, and reads the parts of sales numbers. */

import { uuidv7 } from "../../base/ids";
import { readCount } from "../../base/reading";

/**
 * Creates an id for a row that belongs to a sale. If that fails, throws an Error whose message is
 * shown to the user.
 */
export const newRowId = () => createId("id transaksi");

/**
 * Creates a client id for a sale. It is stored with the sale, and the backend recognises the sale
 * by it.
 */
export const newSaleClientId = () => createId("client_id");

function createId(what: string): string {
  try {
    return uuidv7();
  } catch (error) {
    const reason = (error instanceof Error && error.message) || "CSPRNG gagal";
    throw new Error(`${what} tak bisa diterbitkan (${reason})`);
  }
}

/**
 * The sales numbers that tills issue: the branch, the till's code, the date, the till's running
 * number of that day, and four characters of the device's id.
 */
const TILL_NUMBER = /^TRX-.+-([A-Z0-9]+)-\d{8}-(\d{4,})-[0-9A-F]{4}$/;
/**
 * Older sales numbers, and those of the demo data, end in the running number, some of them with a
 * letter after it.
 */
const OLDER_NUMBER = /^(?:TRX|SEED)-(?:.*-)?(\d+)(?:-[AB])?$/;

/**
 * Whether a till has issued the sales number, judged by its form. Numbers of older versions of the
 * app don't count. The backend gives sales numbers of its own, also to sales that a till has made.
 */
export const isIssuedByTill = (number: string) => TILL_NUMBER.test(number.trim());

/**
 * The number by which guests are called: the running number of the day in the sales number. Returns
 * null for the backend's own sales numbers: the "1" of "A-1" could also mean "B-1".
 */
export function queueNoOf(salesNum: string): string | null {
  const number = salesNum.trim();
  return TILL_NUMBER.exec(number)?.[2] ?? OLDER_NUMBER.exec(number)?.[1] ?? null;
}

/** The code of the till that issued the number; empty if the number doesn't contain one. */
export function tillCodeOf(salesNum: string): string {
  return TILL_NUMBER.exec(salesNum.trim())?.[1] ?? "";
}

/**
 * The code of the till that issued `salesNum`, if `listed` has an order of another till with the
 * same queue number. It is shown to tell the two orders apart. Empty if there is no such order.
 */
export function tillCodeIfAmbiguous(salesNum: string, listed: readonly string[]): string {
  const queueNo = queueNoOf(salesNum);
  const till = tillCodeOf(salesNum);
  const isShared = listed.some(
    (other) => queueNoOf(other) === queueNo && tillCodeOf(other) !== till,
  );
  return queueNo !== null && isShared ? till : "";
}

/**
 * The text that identifies a sale: the content of the QR code on a receipt. The QRIS screen shows
 * it as plain text.
 */
export function buildSaleQrPayload(clientId?: string, salesNum?: string, total?: number): string {
  return JSON.stringify({
    client_id: clientId?.trim() ?? "",
    salesNum: salesNum?.trim() ?? "",
    ...(total !== undefined && { total: readCount(total) }),
  });
}
