import { ApiPath } from "../../backend/api/apiPath";
import { postImmediate } from "../../backend/api/postImmediate";
import { requestBodyOf } from "../../backend/outbox/itemBody";
import { enqueueSync, removeOutboxItem, whenRestored } from "../../backend/outbox/outbox";
import { deleteStoredEntry, storeEntry } from "../../backend/outbox/storedEntries";
import { findUnsentItems } from "../../backend/outbox/unsentItems";
import { withTransaction } from "../../base/db/database";
import { logAndReturn } from "../../base/failures";
import { uuidv7 } from "../../base/ids";
import { runInOrder } from "../../base/runInOrder";
import { deleteEarlyBurn, listVouchersOfLostOrders, storeEarlyBurn } from "./earlyBurns";
import type { VoucherEntry } from "./voucherList";

export type VoucherOp = "lock" | "unlock" | "burn" | "validate";

const PATHS: Readonly<Record<VoucherRequest["kind"], string>> = {
  "voucher-lock": ApiPath.voucherLock,
  "voucher-unlock": ApiPath.voucherUnlock,
  "voucher-burn": ApiPath.voucherBurn,
  "voucher-validate": ApiPath.voucherValidate,
};

type Voucher = Pick<VoucherEntry, "id" | "kode">;

/**
 * Reports to the backend that a voucher is locked, released, used up or checked. A use is also
 * stored on this device, until the bill is paid or the voucher is released. If the backend doesn't
 * confirm the report immediately, it is queued under the same key, so that a use is counted only
 * once. Never rejects.
 */
export async function persistVoucherOp(op: VoucherOp, voucher: Voucher): Promise<void> {
  const request = createRequest(op, voucher);
  if (op === "burn") await storeEarlyBurn(voucher.kode);
  if (op === "unlock") await releaseStoredUse(request);
  // A validation changes nothing, so other requests needn't be sent after it.
  await (op === "validate"
    ? sendOrQueue(request)
    : runInOrder(taskKeyOf(voucher.kode), () => sendOrQueue(request)));
}

/**
 * Releases the voucher of an order that no longer uses it. Does nothing unless this device has used
 * up the voucher for an unpaid order. Never rejects.
 */
export async function releaseVoucherOfOrder(code: string): Promise<void> {
  const kode = code.trim().toUpperCase();
  const request = createRequest("unlock", { id: kode, kode });
  if (await releaseStoredUse(request))
    await runInOrder(taskKeyOf(kode), () => sendOrQueue(request));
}

/**
 * Releases the vouchers that an earlier run of the app used up for orders that are lost. Call it
 * when the app starts, after the unsaved order of that run is saved.
 */
export async function releaseVouchersOfLostOrders(): Promise<void> {
  for (const code of await listVouchersOfLostOrders()) await releaseVoucherOfOrder(code);
}

type VoucherRequest = ReturnType<typeof createRequest>;

function createRequest(op: VoucherOp, { id, kode }: Voucher) {
  const key = uuidv7();
  const saleFields = op === "validate" ? { grandTotal: 0 } : { salesNum: "" };
  const ids = { client_id: key, clientId: key };
  return { kind: `voucher-${op}`, id, kode, code: kode, ...saleFields, ...ids } as const;
}

/**
 * Deletes the stored use of a voucher for an unpaid order, and stores the request that releases the
 * voucher in the backend. Returns false if there was no such use, or if this fails. Never rejects.
 */
function releaseStoredUse(request: VoucherRequest): Promise<boolean> {
  return withTransaction(async (tx) => {
    const wasUsed = await deleteEarlyBurn(request.kode, tx);
    // Stored in the same transaction. If the app ended between the two steps, the guest could never
    // use the voucher again.
    if (wasUsed) await storeEntry({ id: request.clientId, kind: "other", payload: request }, tx);
    return wasUsed;
  }).catch(logAndReturn("release a redeemed voucher", false));
}

/**
 * Requests for one voucher are sent one after the other. If a use arrived after its own release,
 * the voucher would stay used.
 */
const taskKeyOf = (kode: string) => `voucher ${kode}`;

async function sendOrQueue(request: VoucherRequest): Promise<void> {
  const { clientId: key, kode, kind } = request;
  await whenRestored();
  const isFirst = listQueuedRequests(kode).length === 0;
  if (isFirst && (await postImmediate(PATHS[kind], requestBodyOf({ id: key, payload: request })))) {
    return deleteStoredEntry(key);
  }
  enqueueSync("other", request, key);
}

/**
 * Removes the queued use of a voucher, and the queued lock before it. Call it when a sale has used
 * the voucher. The sale reports the use itself, so the backend would count the voucher twice if the
 * queued use was sent too. A lock that was sent without its use would never end.
 */
export async function dropQueuedBurn(code: string): Promise<void> {
  const kode = code.trim().toUpperCase();
  await runInOrder(taskKeyOf(kode), async () => {
    const queuedRequests = listQueuedRequests(kode);
    const last = queuedRequests.findLastIndex(({ payload }) => payload.kind === "voucher-burn");
    const [burn, lock] = [queuedRequests[last], queuedRequests[last - 1]];
    if (burn && lock?.payload.kind === "voucher-lock") removeOutboxItem(lock.id);
    if (burn) removeOutboxItem(burn.id);
  });
}

const listQueuedRequests = (kode: string) =>
  findUnsentItems(["voucher-lock", "voucher-unlock", "voucher-burn"], { kode });
