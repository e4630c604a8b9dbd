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
 * Tells the backend what happens to a voucher. What it doesn't confirm within 8 seconds waits in the outbox,
 * under the same key: a use that has arrived all the same is counted once. Never fails.
 */
export async function persistVoucherOp(op: VoucherOp, voucher: Voucher): Promise<void> {
  const step = toStep(op, voucher);
  if (op === "burn") await keepEarlyBurn(voucher.kode);
  if (op === "unlock") await takeBack(step);
  // A question changes nothing, so nothing has to wait for its answer.
  await (op === "validate" ? tell(step) : inTurn(turnOf(voucher.kode), () => tell(step)));
}

/**
 * For a code that an order goes on without. What was used up for the order is given back, and of any other code
 * nobody has to hear. Never fails.
 */
export async function giveBackVoucher(code: string): Promise<void> {
  const kode = code.trim().toUpperCase();
  const step = toStep("unlock", { id: kode, kode });
  if (await takeBack(step)) await inTurn(turnOf(kode), () => tell(step));
}

/** At the start, once what was rung up in the last run is saved: whatever else that has used up is nobody's. */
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

/** Gives whether the code was used up for an order. Never fails. */
function takeBack(step: Step): Promise<boolean> {
  return withTransaction(async (tx) => {
    const wasUsed = await takeEarlyBurn(step.kode, tx);
    // An app that ends now would keep the voucher from its guest for good.
    if (wasUsed) await keepOwedItem({ id: step.clientId, kind: "other", payload: step }, tx);
    return wasUsed;
  }).catch(noteFailure("take back a voucher's use", false));
}

/** Whatever comes later must arrive later: a use that overtakes its own return would stay. */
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
 * The sale has used the voucher, and tells the backend itself: what still waits of its use would be counted as
 * another one, and what locks it would lock it for good.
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
