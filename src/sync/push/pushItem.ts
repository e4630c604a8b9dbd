import { isMasterData, isRowQueued, staysOnDevice } from "../../backend/outbox/changedRows";
import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { salesNumOf } from "../../backend/outbox/owedSales";
import { loadQueuedPin } from "../../backend/outbox/queuedPins";
import { tr } from "../../base/i18n/lookup";
import { readText } from "../../base/reading";
import { KR_OP_SETTLE } from "../../shop/orders/orderOperations";
import { VOUCHER_USE } from "../../shop/sales/voucherBurns";
import { VOUCHER_RELEASE } from "../../shop/sales/voucherReturns";
import { tellOfRelease } from "../../shop/voids/releaseVouchers";
import { krMerchantOp } from "./mapping/merchantOperation";
import { isLocalOperation, pathFor } from "./mapping/olderRoutes";
import { toKrPosRequest } from "./mapping/sale";
import { krWorkforceOp } from "./mapping/workforceOperation";
import { pushMerchantOperation, pushWorkforceOperation } from "./pushOperation";
import { noteFailed, noteLocal, noteSent, noteUnsendable, type PushOutcome } from "./pushOutcome";
import { type PushRun, startRun } from "./pushRequest";
import { pushSale } from "./pushSale";
import { pushVoucherUse } from "./pushVoucherUse";
import { isVoid } from "./soldOrders";

/** Finds the way of one item to the backend and sends it. What came of it stands in the item. */
export async function pushLightItem(
  item: OutboxItem,
  run: PushRun = startRun(),
): Promise<PushOutcome> {
  const { kind, payload } = item;
  const table = readText(payload.table);
  const op = readText(payload.op);
  if (isMasterData(table)) {
    Object.assign(item, { local: true, note: tr("sync.masterQueued") });
    return "skipped";
  }
  const isShift = op.startsWith("shift-") || staysOnDevice(table);
  if (kind === "attendance" || (kind === "other" && isShift)) {
    return noteLocal(item, tr("sync.localOnly"));
  }
  const isOfExpense = table === "tr_branchexpense" && (op === "insert" || op === "update");
  if (table === "tr_memberdeposit" || isOfExpense)
    return followRow(item, table, readText(payload.rowId));

  const sale = toKrPosRequest(kind, payload, item.id);
  if (sale) {
    return "unsupported" in sale
      ? noteUnsendable(item, sale.unsupported)
      : pushSale(item, sale, run);
  }
  if (kind === "order" && op === "group-payment") {
    return noteUnsendable(item, tr("sync.groupLegNoCounterpart"));
  }
  if (payload.kind === VOUCHER_RELEASE) {
    return (await tellOfRelease(payload))
      ? noteSent(item)
      : noteFailed(item, "voucher: jaringan/timeout (retry)");
  }
  const path = pathFor(kind, payload);
  if (path) return pushSale(item, { path, body: payload }, run);
  if (isLocalOperation(payload)) {
    return noteLocal(item, tr(op || payload.type ? "sync.localOnly" : "sync.depositLocal"));
  }
  return pushOperation(item, run);
}

/** The row itself brings the money; posted by both, it would be booked twice. */
async function followRow(item: OutboxItem, table: string, rowId: string): Promise<PushOutcome> {
  if (!(await isRowQueued(table, rowId))) noteSent(item);
  return "skipped";
}

async function pushOperation(item: OutboxItem, run: PushRun): Promise<PushOutcome> {
  if (item.payload.op === VOUCHER_USE) return pushVoucherUse(item, run);
  const isSettlement = item.payload.op === KR_OP_SETTLE;
  if (isSettlement && (await isVoid(salesNumOf(item.payload)))) {
    return noteLocal(item, tr("sync.localOnly"));
  }
  const pin = isSettlement ? await loadQueuedPin(item.id) : "";
  const operation = krMerchantOp(item, pin);
  if (operation) {
    return "blocked" in operation
      ? noteUnsendable(item, operation.blocked)
      : pushMerchantOperation(item, operation, run);
  }
  const workforce = await krWorkforceOp(item);
  if (!workforce) return noteUnsendable(item, tr("sync.masterQueued"));
  if ("blocked" in workforce) return noteUnsendable(item, workforce.blocked);
  if (!("waiting" in workforce)) return pushWorkforceOperation(item, workforce, run);
  return item.status === "gagal" ? "skipped" : noteFailed(item, workforce.waiting);
}
