/**
 * Moves dishes of an open sale to another table. They join another open sale, or become a new one.
 */

import { ApiPath } from "../../backend/api/apiPath";
import { postImmediate } from "../../backend/api/postImmediate";
import { lockForDirectSend } from "../../backend/outbox/directSends";
import { requestBodyOf } from "../../backend/outbox/itemBody";
import { removeOutboxItem } from "../../backend/outbox/outbox";
import { mustFollowEarlierEntry } from "../../backend/outbox/sendOrder";
import type { StoredEntry } from "../../backend/outbox/storedEntries";
import { createTransactionOutbox } from "../../backend/outbox/transactionOutbox";
import { listUnsentItems } from "../../backend/outbox/unsentItems";
import { getDb, initDb, type Transaction, withTransaction } from "../../base/db/database";
import { tr } from "../../base/i18n/lookup";
import { readId } from "../../base/reading";
import { getCashSessionId } from "../drawer/cashSession";
import { reportIfServed } from "../kitchen/reportProgress";
import type { MovedItems } from "../orders/billsOfSales";
import { loadTillSettingsOnce } from "../orders/tillSettings";
import { announceStoredSale } from "../sales/announce";
import { nextSalesNumRetry } from "../sales/numbering";
import { queueSettlement } from "../sales/settlement";
import { type CheckedMoveRequest, planMove } from "./movePlan";
import { withoutOrderFields } from "./moveReport";
import { writeMove } from "./writeMove";

export type MoveRequest = {
  fromSalesNum: string;
  toTableNo: string;
  /** The number of the order that gets the dishes; empty or missing for a new one. */
  toSalesNum?: string;
  /** The ids of the lines to move, each with its number of pieces. */
  moves: readonly { id: string; qty: number }[];
};

/**
 * Checks whether a move is possible, without changing anything. Rejects with the same message as
 * the move would.
 */
export async function checkSaleMove(request: MoveRequest): Promise<void> {
  const checkedRequest = checkRequest(request);
  await Promise.all([loadTillSettingsOnce(), initDb()]);
  await planMove(checkedRequest, getDb());
}

function checkRequest({
  fromSalesNum,
  toSalesNum = "",
  toTableNo,
  moves,
}: MoveRequest): CheckedMoveRequest {
  const [from, to, tableNo] = [fromSalesNum.trim(), toSalesNum.trim(), toTableNo.trim()];
  const wanted = sumPiecesByLine(moves);
  if (from === "" || tableNo === "" || wanted.size === 0) {
    throw new Error(tr("mov_incomplete"));
  }
  return { from, to, tableNo, wanted };
}

/**
 * Moves the dishes. If it rejects, nothing was moved. `writeAlso` makes further changes in the same
 * transaction.
 */
export async function moveSaleItems(
  request: MoveRequest,
  writeAlso?: (moved: MovedItems, tx: Transaction) => Promise<void>,
): Promise<MovedItems> {
  const checkedRequest = checkRequest(request);
  const { from, tableNo } = checkedRequest;
  const [cashSession] = await Promise.all([getCashSessionId(), loadTillSettingsOnce(), initDb()]);
  // Checks the move first, so that a refused one uses up no sales number. The number can't be
  // issued inside the transaction.
  await planMove(checkedRequest, getDb());
  checkedRequest.to ||= await nextSalesNumRetry();
  const { movedIds, report, settlement } = await withTransaction(async (tx) => {
    const outbox = createTransactionOutbox(tx);
    const move = await writeMove(checkedRequest, readId(cashSession), outbox, tx);
    const { movedIds, orders, clientId, at, settlement } = move;
    await writeAlso?.({ fromSalesNum: from, toSalesNum: checkedRequest.to, movedIds }, tx);
    const report = await outbox.addEntry("other", {
      op: "move-items",
      fromSalesNum: from,
      toSalesNum: checkedRequest.to,
      toTableNo: tableNo,
      itemIds: movedIds,
      clientId,
      client_id: clientId,
      ...orders,
      at,
    });
    return { movedIds, report, settlement };
  });
  await Promise.all([announceStoredSale(checkedRequest.to), reportMove(report)]);
  void reportIfServed(from);
  // The payment is reported after the move. Before that, the order's total in the backend is higher
  // than the amount paid.
  if (settlement) queueSettlement(settlement);
  return { fromSalesNum: from, toSalesNum: checkedRequest.to, movedIds };
}

/** Adds up the pieces of each line, because a line may be listed more than once. */
function sumPiecesByLine(moves: MoveRequest["moves"]): ReadonlyMap<string, number> {
  const wanted = new Map<string, number>();
  for (const { id, qty } of moves) {
    if (id !== "" && Number.isFinite(qty) && qty > 0) wanted.set(id, (wanted.get(id) ?? 0) + qty);
  }
  return wanted;
}

/** Sends the move to the backend. If that fails, the next push sends it. */
async function reportMove(report: StoredEntry): Promise<void> {
  const { id, payload } = report;
  const item = listUnsentItems().find((each) => each.id === id);
  // The dishes may come from a move that is still queued.
  if (item && mustFollowEarlierEntry(item)) return;
  const unlockEntry = lockForDirectSend(id);
  const fallbackBody = requestBodyOf({ id, payload: withoutOrderFields(payload) });
  if (await postImmediate(ApiPath.moveItems, requestBodyOf(report), fallbackBody))
    removeOutboxItem(id);
  unlockEntry();
}
