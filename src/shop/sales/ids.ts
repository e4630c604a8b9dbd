import { uuidv7 } from "../../base/ids";
import { readCount } from "../../base/reading";

/** The ids and numbers by which a sale and its rows are known. */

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

/**
 * The number that guests are called by: the day's count in the sales number. null when it has none.
 * Older numbers end in the count, or in the count and a letter.
 */
export function queueNoOf(salesNum: string): string | null {
  const number = salesNum.trim();
  const [, count] =
    /-\d{8}-(\d{4,})-[0-9A-F]{4}$/.exec(number) ?? /-(\d+)(?:-[AB])?$/.exec(number) ?? [];
  return count ?? null;
}

/** What the QR code of a receipt says. */
export function buildSaleQrPayload(clientId?: string, salesNum?: string, total?: number): string {
  return JSON.stringify({
    client_id: clientId?.trim() ?? "",
    salesNum: salesNum?.trim() ?? "",
    ...(total !== undefined && { total: readCount(total) }),
  });
}
