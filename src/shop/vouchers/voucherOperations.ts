import { ApiPath } from "../../backend/api/apiPath";
import { postImmediate } from "../../backend/api/postImmediate";
import { bodyOf } from "../../backend/outbox/itemBody";
import { dropItem, enqueueSync, whenRestored } from "../../backend/outbox/outbox";
import { forgetOwedItem, keepOwedItem } from "../../backend/outbox/owedItems";
import { findWaiting } from "../../backend/outbox/waiting";
import { withTransaction } from "../../base/db/database";
import { noteFailure } from "../../base/failures";
import { uuidv7 } from "../../base/ids";
import { inTurn } from "../../base/turns";
import { keepEarlyBurn, listLostBurns, takeEarlyBurn } from "./earlyBurns";
import type { VoucherEntry } from "./voucherList";

export type VoucherOp = "lock" | "unlock" | "burn" | "validate";

const PATHS: Readonly<Record<Step["kind"], string>> = {
  "voucher-lock": ApiPath.voucherLock,
  "voucher-unlock": ApiPath.voucherUnlock,
  "voucher-burn": ApiPath.voucherBurn,
  "voucher-validate": ApiPath.voucherValidate,
};

type Voucher = Pick<VoucherEntry, "id" | "kode">;

/**
 * Reports to the backend what happens to a voucher. If the backend doesn't confirm it within 8
 * seconds, the request is queued under the same key. So a use that did arrive is counted only once.
 * Never rejects.
 */
export async function persistVoucherOp(op: VoucherOp, voucher: Voucher): Promise<void> {
  const step = toStep(op, voucher);
  if (op === "burn") await keepEarlyBurn(voucher.kode);
  if (op === "unlock") await takeBack(step);
  // A validation changes nothing, so other requests needn't be sent after it.
  await (op === "validate" ? tell(step) : inTurn(turnOf(voucher.kode), () => tell(step)));
}

/**
 * Releases the voucher of an order that no longer uses it. Does nothing if the voucher wasn't used
 * up for an order. Never rejects.
 */
export async function giveBackVoucher(code: string): Promise<void> {
  const kode = code.trim().toUpperCase();
  const step = toStep("unlock", { id: kode, kode });
  if (await takeBack(step)) await inTurn(turnOf(kode), () => tell(step));
}

/**
 * Releases the vouchers that an earlier run of the app used up for orders that are lost. Call it
 * when the app starts, after the unsaved order of that run is saved.
 */
export async function giveBackLost(): Promise<void> {
  for (const code of await listLostBurns()) await giveBackVoucher(code);
}

type Step = ReturnType<typeof toStep>;

function toStep(op: VoucherOp, { id, kode }: Voucher) {
  const key = uuidv7();
  const about = op === "validate" ? { grandTotal: 0 } : { salesNum: "" };
  const ids = { client_id: key, clientId: key };
  return { kind: `voucher-${op}`, id, kode, code: kode, ...about, ...ids } as const;
}

/**
 * Deletes the stored use of a voucher for an unpaid order. Returns whether there was one. Never
 * rejects.
 */
function takeBack(step: Step): Promise<boolean> {
  return withTransaction(async (tx) => {
    const wasUsed = await takeEarlyBurn(step.kode, tx);
    // Stored in the same transaction: if the app ended now, the guest could never use the voucher
    // again.
    if (wasUsed) await keepOwedItem({ id: step.clientId, kind: "other", payload: step }, tx);
    return wasUsed;
  }).catch(noteFailure("take back a voucher's use", false));
}

/**
 * Requests for one voucher are sent one after the other. If a use arrived after its own release,
 * the voucher would stay used.
 */
const turnOf = (kode: string) => `voucher ${kode}`;

async function tell(step: Step): Promise<void> {
  const { clientId: key, kode, kind } = step;
  await whenRestored();
  const isFirst = listSteps(kode).length === 0;
  if (isFirst && (await postImmediate(PATHS[kind], bodyOf({ id: key, payload: step })))) {
    return forgetOwedItem(key);
  }
  enqueueSync("other", step, key);
}

/**
 * Removes the queued use of a voucher, and the queued lock before it. Call it when a sale has used
 * the voucher. The sale reports this itself, so the backend would count the voucher twice, and the
 * lock would never end.
 */
export async function dropWaitingBurn(code: string): Promise<void> {
  const kode = code.trim().toUpperCase();
  await inTurn(turnOf(kode), async () => {
    const waiting = listSteps(kode);
    const last = waiting.findLastIndex(({ payload }) => payload.kind === "voucher-burn");
    const [burn, lock] = [waiting[last], waiting[last - 1]];
    if (burn && lock?.payload.kind === "voucher-lock") dropItem(lock.id);
    if (burn) dropItem(burn.id);
  });
}

const listSteps = (kode: string) =>
  findWaiting(["voucher-lock", "voucher-unlock", "voucher-burn"], { kode });
