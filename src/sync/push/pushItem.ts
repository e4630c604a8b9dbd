import { ApiPath } from "../../backend/api/apiPath";
import { mustCashAwaitDrawer } from "../../backend/outbox/cashSendOrder";
import {
  isRowQueued,
  markMoneyRowBooked,
  type RowOperation,
} from "../../backend/outbox/changedRows";
import {
  type EntryName,
  entryNameOf,
  type ItemNamed,
  KR_OP_CANCEL,
  KR_OP_MOVE_TABLE,
  KR_OP_REFUND,
  KR_OP_RESV_CANCEL,
  KR_OP_SETTLE,
  KR_OP_STATUS,
  KR_OP_VOID,
  type MerchantOpPayload,
  salesNumOf,
  W1_OP_CASH_APPROVE,
  W1_OP_CASH_CLOSE,
  W1_OP_CASH_MOVE,
  W1_OP_CASH_OPEN,
  W1_OP_CLOCK_IN,
  W1_OP_CLOCK_OUT,
  W1_OP_EOD_CLOSE,
  type WorkforceOpPayload,
} from "../../backend/outbox/entries";
import { isMasterData, staysOnDevice } from "../../backend/outbox/localRows";
import { removeOutboxItem } from "../../backend/outbox/outbox";
import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { loadQueuedPin } from "../../backend/outbox/queuedPins";
import { logAndReturn } from "../../base/failures";
import { tr } from "../../base/i18n/lookup";
import { readText } from "../../base/reading";
import { fetchErpDepositBalance } from "../../shop/members/depositBalance";
import { attachCashSession } from "../../shop/sales/settlement";
import { queueCashCount } from "../../shop/shifts/flushCashCloses";
import { sendVoucherRelease } from "../../shop/voids/releaseVouchers";
import { deleteRefusedCorrections } from "../../shop/voids/reportSaleChange";
import { withBackendOrderId } from "../../shop/voids/voidBackendOrder";
import { canSkipPaymentOfVoidSale, updateRefusedPayment } from "./afterSale";
import { krMerchantOp } from "./mapping/merchantOperation";
import { type EntryNameWithOlderRoute, pathFor } from "./mapping/olderRoutes";
import { toKrPosRequest } from "./mapping/sale";
import { krWorkforceOp } from "./mapping/workforceOperation";
import { pushMove } from "./pushMove";
import { pushMerchantOperation, pushWorkforceOperation } from "./pushOperation";
import { markFailed, markLocal, markSent, markUnsendable, type PushOutcome } from "./pushOutcome";
import { type PushRun, startPushRun } from "./pushRequest";
import { pushSale } from "./pushSale";
import { pushVoucherUse } from "./pushVoucherUse";

/**
 * Sends one entry of the outbox, in the way that `SENDERS` has for it. Stores the result in the
 * entry.
 */
export async function pushLightItem(
  item: OutboxItem,
  run: PushRun = startPushRun(),
): Promise<PushOutcome> {
  const name = entryNameOf(item);
  // Entries of older app versions may have names that aren't in `SENDERS`. These are sent by their
  // kind.
  const send = Object.hasOwn(SENDERS, name)
    ? (SENDERS[name as EntryName] as Sender)
    : sendUnchanged;
  return send(item, run);
}

type Sender<Item extends OutboxItem = OutboxItem> = (
  item: Item,
  run: PushRun,
) => PushOutcome | Promise<PushOutcome>;

/**
 * Sends the entry's payload to the older route for such entries. If there is none, the entry stays
 * queued.
 */
const sendUnchanged: Sender = (item, run) => {
  const path = pathFor(item.kind, item.payload);
  return path
    ? pushSale(item, { path, body: item.payload }, run)
    : markUnsendable(item, tr("sync.masterQueued"));
};

/** Like `sendUnchanged`, but the compiler refuses it for an entry that has no route of its own. */
const sendToRoute: Sender<ItemNamed<EntryNameWithOlderRoute>> = sendUnchanged;

/** Marks the entry as done without sending it: the backend doesn't need it. */
const keepOnDevice: Sender = (item) => markLocal(item, tr("sync.localOnly"));
const keepDepositOnDevice: Sender = (item) => markLocal(item, tr("sync.depositLocal"));

/**
 * Returns a function that sends a sale, or one guest's payment of a split bill. `otherwise`: called
 * instead if `toKrPosRequest` returns null for the entry.
 */
const pushOrder =
  (otherwise: Sender): Sender =>
  (item, run) => {
    const order = toKrPosRequest(item.kind, item.payload, item.id);
    if (!order) return otherwise(item, run);
    if ("unsupported" in order) return markUnsendable(item, order.unsupported);
    const toldAs = item.toldAs?.flatMap((payload) => {
      const earlier = toKrPosRequest(item.kind, payload, item.id);
      return earlier && "body" in earlier ? [earlier.body] : [];
    });
    return pushSale(item, { ...order, toldAs }, run);
  };

/** Sends a change of a sale or of an online order, for example a void. */
const pushChange: Sender<ItemNamed<"order-change">> = async (item, run) => {
  const { payload: body, plain } = await withBackendOrderId(item);
  const path = pathFor(item.kind, item.payload) ?? ApiPath.pushOrderFinish;
  const outcome = await pushSale(item, { path, body, plain }, run);
  if (outcome === "sent") deleteRefusedCorrections(item);
  return outcome;
};

const ROW_OPERATIONS: readonly string[] = ["insert", "update", "delete"] satisfies RowOperation[];

const pushRowNote: Sender<ItemNamed<"row">> = async (item, run) => {
  const { table, rowId, op } = item.payload;
  if (isMasterData(table)) {
    Object.assign(item, { local: true, note: tr("sync.masterQueued") });
    return "skipped";
  }
  if (staysOnDevice(table)) return keepOnDevice(item, run);
  // The changed row is sent by itself with its amount; sending this entry too would book it twice.
  // Other entries, such as approvals, have data that the row doesn't have.
  const isInRow = table === "tr_memberdeposit" || ROW_OPERATIONS.includes(op);
  if (!isInRow) return sendUnchanged(item, run);
  if (!(await isRowQueued(table, readText(rowId)))) markSent(item);
  return "skipped";
};

const pushMerchantOp: Sender<ItemNamed<MerchantOpPayload["op"]>> = async (item, run) => {
  const pin = entryNameOf(item) === KR_OP_SETTLE ? await loadQueuedPin(item.id) : "";
  const operation = krMerchantOp(item, pin);
  if (!operation) return sendUnchanged(item, run);
  return "blocked" in operation
    ? markUnsendable(item, operation.blocked)
    : pushMerchantOperation(item, operation, run);
};

const pushSettlement: Sender<ItemNamed<typeof KR_OP_SETTLE>> = async (item, run) => {
  const salesNum = salesNumOf(item.payload);
  if (await canSkipPaymentOfVoidSale(salesNum, item)) return keepOnDevice(item, run);
  await updateRefusedPayment(item);
  return (await attachCashSession(item)) ? pushMerchantOp(item, run) : "skipped";
};

const pushWorkforceOp: Sender<ItemNamed<WorkforceOpPayload["op"]>> = async (item, run) => {
  const operation = await krWorkforceOp(item);
  if (!operation) return sendUnchanged(item, run);
  if ("blocked" in operation) return markUnsendable(item, operation.blocked);
  if ("count" in operation) {
    const queuing = queueCashCount(operation.count).then(() => removeOutboxItem(item.id));
    await queuing.catch(logAndReturn("queue a drawer's count"));
    return "skipped";
  }
  if (!("waiting" in operation)) return pushWorkforceOperation(item, operation, run);
  return item.status === "gagal" ? "skipped" : markFailed(item, operation.waiting);
};

/**
 * Sends a member's top-up. Afterwards, the balance is fetched from the backend, because an earlier
 * attempt whose answer got lost may have changed it.
 */
const pushTopUp: Sender<ItemNamed<"deposit-topup">> = async (item, run) => {
  if (await mustCashAwaitDrawer("tr_memberdeposit", item.id)) return "skipped";
  const outcome = await sendToRoute(item, run);
  if (outcome !== "sent") return outcome;
  // Marks the top-up's row as sent. Until then, a pull doesn't update the member's balance.
  const marking = markMoneyRowBooked("tr_memberdeposit", item.id);
  await marking.catch(logAndReturn("store that a deposit is booked"));
  void fetchErpDepositBalance(readText(item.payload.memberId));
  return outcome;
};

const pushVoucherRelease: Sender = async (item) =>
  (await sendVoucherRelease(item.payload))
    ? markSent(item)
    : markFailed(item, "voucher: jaringan/timeout (retry)");

/** How each kind of entry is sent. */
const SENDERS: { readonly [Name in EntryName]: Sender<ItemNamed<Name>> } = {
  sale: pushOrder(sendUnchanged),
  "order-change": pushChange,
  // If the backend can't book a single guest's payment, it gets the money with the payment of the
  // whole bill.
  "group-payment": pushOrder(keepOnDevice),
  receipt: sendToRoute,
  attendance: keepOnDevice,
  row: pushRowNote,

  [KR_OP_SETTLE]: pushSettlement,
  [KR_OP_REFUND]: pushMerchantOp,
  [KR_OP_CANCEL]: pushMerchantOp,
  [KR_OP_VOID]: pushMerchantOp,
  [KR_OP_STATUS]: pushMerchantOp,
  [KR_OP_RESV_CANCEL]: pushMerchantOp,
  [KR_OP_MOVE_TABLE]: pushMerchantOp,
  "move-items": pushMove,
  "move-table": sendToRoute,

  [W1_OP_CLOCK_IN]: pushWorkforceOp,
  [W1_OP_CLOCK_OUT]: pushWorkforceOp,
  [W1_OP_CASH_OPEN]: pushWorkforceOp,
  [W1_OP_CASH_MOVE]: pushWorkforceOp,
  [W1_OP_CASH_CLOSE]: pushWorkforceOp,
  [W1_OP_CASH_APPROVE]: pushWorkforceOp,
  [W1_OP_EOD_CLOSE]: pushWorkforceOp,
  "shift-open": keepOnDevice,
  "shift-close": keepOnDevice,

  "voucher-use": pushVoucherUse,
  "voucher-release": pushVoucherRelease,
  "voucher-lock": sendToRoute,
  "voucher-unlock": sendToRoute,
  "voucher-burn": sendToRoute,
  "voucher-validate": sendToRoute,

  "member-register": sendToRoute,
  "deposit-topup": pushTopUp,
  "deposit-refund": keepDepositOnDevice,
  "deposit-withdraw": keepDepositOnDevice,

  "table-occupy": keepOnDevice,
  "table-clear": keepOnDevice,
  "merge-table": keepOnDevice,
  "order-hold-toggle": keepOnDevice,
  "table-add": keepOnDevice,
  "table-delete": keepOnDevice,
  "booking-create": keepOnDevice,
  "booking-update": keepOnDevice,
  "booking-cancel": keepOnDevice,
};
