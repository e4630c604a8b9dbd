/**
 * Remembers sales that the backend has stored under another number, because another sale had
 * theirs. Its list of sales may leave out the client ids, and without them the till would take such
 * a sale for another till's and count it twice.
 */

import { getDb, query } from "../../base/db/database";
import { insertRecords } from "../../base/db/insertRecords";
import { firstNonNull, type JsonRecord, readText } from "../../base/reading";
import { newRowId } from "./ids";

const NUMBER_INFO_KEY = "numberThere";

/** `numberThere`: the number that the sale has in the backend. */
type RenumberedSale = { salesNum: string; clientId: string; numberThere: string };

export async function storeNumberThere({
  salesNum,
  clientId,
  numberThere,
}: RenumberedSale): Promise<void> {
  const info = { infoKey: NUMBER_INFO_KEY, infoValue: numberThere };
  const syncDate = new Date().toISOString();
  await insertRecords(getDb(), "tr_salesinfo", [
    { id: newRowId(), salesNum, client_id: clientId, ...info, syncDate },
  ]);
}

/**
 * Adds the missing client ids of this till's renumbered sales to a pulled list of sales. Leaves out
 * sales without a client id that have the former number of such a sale: they are other sales.
 */
export async function addMissingClientIds(sales: readonly JsonRecord[]): Promise<JsonRecord[]> {
  const renumbered = await query<RenumberedSale>(
    `SELECT salesNum, client_id AS clientId, infoValue AS numberThere FROM tr_salesinfo
     WHERE infoKey = ?`,
    [NUMBER_INFO_KEY],
  );
  const clientIds = new Map(renumbered.map((sale) => [sale.numberThere, sale.clientId]));
  const formerNumbers = new Set(renumbered.map(({ salesNum }) => salesNum));
  return sales.flatMap((sale) => {
    if (firstNonNull(sale, "client_id", "clientId")) return [sale];
    const salesNum = readText(sale.salesNum);
    const clientId = clientIds.get(salesNum);
    if (clientId) return [{ ...sale, client_id: clientId }];
    return formerNumbers.has(salesNum) ? [] : [sale];
  });
}
