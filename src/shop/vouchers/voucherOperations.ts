import { ApiPath } from "../../backend/api/apiPath";
import { postImmediate } from "../../backend/api/postImmediate";
import { bodyOf } from "../../backend/outbox/itemBody";
import { dropItem, enqueueSync, whenRestored } from "../../backend/outbox/outbox";
import { findWaiting } from "../../backend/outbox/waiting";
import { noteFailure } from "../../base/failures";
import { uuidv7 } from "../../base/ids";
import { inTurn } from "../../base/turns";
import { keepEarlyBurn, takeEarlyBurn } from "./earlyBurns";
import type { VoucherEntry } from "./voucherList";

export type VoucherOp = "lock" | "unlock" | "burn" | "validate";

const PATHS: Readonly<Record<VoucherOp, string>> = {
  lock: ApiPath.voucherLock,
  unlock: ApiPath.voucherUnlock,
  burn: ApiPath.voucherBurn,
  validate: ApiPath.voucherValidate,
};

type Voucher = Pick<VoucherEntry, "id" | "kode">;

/**
 * Tells the backend what happens to a voucher. What it doesn't confirm within 8 seconds waits in the outbox,
 * under the same key: a use that has arrived all the same is counted once. Never fails.
 */
export async function persistVoucherOp(op: VoucherOp, voucher: Voucher): Promise<void> {
  if (op === "burn") await keepEarlyBurn(voucher.kode);
  if (op === "unlock")
    await takeEarlyBurn(voucher.kode).catch(noteFailure("take back a voucher's use"));
  // A question changes nothing, so nothing has to wait for its answer.
  await (op === "validate"
    ? tell(op, voucher)
    : inTurn(turnOf(voucher.kode), () => tell(op, voucher)));
}

/**
 * For a code that an order goes on without. What was used up for the order is given back, and of any other code
 * nobody has to hear. Never fails.
 */
export async function giveBackVoucher(code: string): Promise<void> {
  const kode = code.trim().toUpperCase();
  if (!(await takeEarlyBurn(kode).catch(() => false))) return;
  await inTurn(turnOf(kode), () => tell("unlock", { id: kode, kode }));
}

/** Whatever comes later must arrive later: a use that overtakes its own return would stay. */
const turnOf = (kode: string) => `voucher ${kode}`;

async function tell(op: VoucherOp, { id, kode }: Voucher): Promise<void> {
  const key = uuidv7();
  const about = op === "validate" ? { grandTotal: 0 } : { salesNum: "" };
  const ids = { client_id: key, clientId: key };
  const step = { kind: `voucher-${op}`, id, kode, code: kode, ...about, ...ids } as const;
  await whenRestored();
  const isFirst = listSteps(kode).length === 0;
  if (isFirst && (await postImmediate(PATHS[op], bodyOf({ id: key, payload: step })))) return;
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
