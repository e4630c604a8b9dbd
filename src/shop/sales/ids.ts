/** The ids and numbers by which a sale and its rows are known. */

import { uuidv7 } from "../../base/ids";
import { readCount } from "../../base/reading";

/** For a row that belongs to a sale. Throws a message for the user. */
export const newRowId = () => issueId("id transaksi");

/** For a sale: it stands in all of its rows, and the backend recognises the sale by it. */
export const newSaleClientId = () => issueId("client_id");

function issueId(what: string): string {
  try {
    return uuidv7();
  } catch (error) {
    const reason = (error instanceof Error && error.message) || "CSPRNG gagal";
    throw new Error(`${what} tak bisa diterbitkan (${reason})`);
  }
}

/** What tills issue: with the till's code, the day, its count there, and the device. */
const TILL_NUMBER = /^TRX-.+-([A-Z0-9]+)-\d{8}-(\d{4,})-[0-9A-F]{4}$/;
/** Older numbers, and those of the first examples, end in the count, or in the count and a letter. */
const OLDER_NUMBER = /^(?:TRX|SEED)-(?:.*-)?(\d+)(?:-[AB])?$/;

/** Whether a till has issued the number. The merchant has numbers of his own, also for what a till has sold. */
export const isTillNumber = (number: string) => TILL_NUMBER.test(number.trim());

/**
 * The number that guests are called by: the day's count in the sales number. null when it has none, as any label
 * of the merchant's: his "A-1" and "B-1" are two orders.
 */
export function queueNoOf(salesNum: string): string | null {
  const number = salesNum.trim();
  return TILL_NUMBER.exec(number)?.[2] ?? OLDER_NUMBER.exec(number)?.[1] ?? null;
}

/** The code of the till that issued the number; the empty text for numbers that don't say it. */
export function tillOf(salesNum: string): string {
  return TILL_NUMBER.exec(salesNum.trim())?.[1] ?? "";
}

/**
 * What tells an order from another till's on the same list that guests are called to by the same number: its till's code. The
 * empty text where there is no other.
 */
export function tillBeside(salesNum: string, listed: readonly string[]): string {
  const count = queueNoOf(salesNum);
  const till = tillOf(salesNum);
  const isShared = listed.some((other) => queueNoOf(other) === count && tillOf(other) !== till);
  return count !== null && isShared ? till : "";
}

/** What the QR code of a receipt says. */
export function buildSaleQrPayload(clientId?: string, salesNum?: string, total?: number): string {
  return JSON.stringify({
    client_id: clientId?.trim() ?? "",
    salesNum: salesNum?.trim() ?? "",
    ...(total !== undefined && { total: readCount(total) }),
  });
}
