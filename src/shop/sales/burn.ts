/**
 * Reports to the backend that a sale has used a voucher, or that a cancelled sale has released it.
 * The cashier doesn't wait for the response. A use that couldn't be reported stays in the outbox
 * (`voucherBurns.ts`).
 */

import { getApiMode } from "../../backend/api/apiMode";
import type { TerminalApiResult } from "../../backend/api/terminalApi";
import { removeOutboxItem } from "../../backend/outbox/outbox";
import { run } from "../../base/db/database";
import { logAndReturn } from "../../base/failures";
import { uuidv7 } from "../../base/ids";
import { getJSON, setJSON, updateJSON } from "../../base/store";
import { getBinding, loadBinding } from "../../session/binding";
import { burnTerminalVoucher, releaseTerminalVoucher } from "./terminalSales";

type BurnResult = { posted: boolean; redemptionId: string; duplicate: false };

/** Reports to the backend that a sale has used a voucher. Never rejects. */
export async function burnVoucherAtTerminal(burn: {
  code: string;
  /** The client id of the sale. */
  orderClientId: string;
}): Promise<BurnResult> {
  const notPosted: BurnResult = { posted: false, redemptionId: "", duplicate: false };
  const code = burn.code.trim().toUpperCase();
  const orderClientId = burn.orderClientId.trim();
  if (code === "" || orderClientId === "") return notPosted;
  const answer = await requestAsTerminal(async (terminalId) => {
    const idempotencyKey = await getOrCreateBurnKey(orderClientId, code);
    return burnTerminalVoucher(terminalId, { code, orderClientId, idempotencyKey });
  });
  if (!answer?.data) return notPosted;
  const redemptionId = answer.data.redemptionId.trim();
  if (redemptionId !== "") {
    await setJSON(`tamboru.voucher.redemption.${orderClientId}.${code}`, redemptionId);
  }
  return { ...notPosted, posted: true, redemptionId };
}

type ReleaseResult = {
  posted: boolean;
  released: boolean;
  /** Whether the backend has refused the request. It would refuse it again. */
  isRefused?: true;
};

/**
 * Releases a used voucher in the backend. The use is found by `idempotencyKey`; without one, by the
 * key that this device has stored for the code and order. If the use itself is still queued, it is
 * removed from the outbox.
 */
export async function releaseVoucherAtTerminal(release: {
  orderClientId: string;
  code?: string;
  idempotencyKey?: string;
}): Promise<ReleaseResult> {
  const code = release.code?.trim().toUpperCase() ?? "";
  const orderClientId = release.orderClientId.trim();
  if (orderClientId === "") return { posted: false, released: false };
  removeOutboxItem(burnItemId(orderClientId, code));
  const answer = await requestAsTerminal(async (terminalId) => {
    const key =
      release.idempotencyKey?.trim() ||
      (code && (await getJSON(burnStorageKey(orderClientId, code), "")));
    return key ? releaseTerminalVoucher(terminalId, key) : null;
  });
  if (!answer?.data) return { posted: false, released: false, ...answer };
  return { posted: true, released: answer.data.released };
}

/** Whether this device has tried to report to the backend that the order uses the voucher. */
export async function wasBurnSent(orderClientId: string, code: string): Promise<boolean> {
  const key = await getJSON(
    burnStorageKey(orderClientId.trim(), code.trim().toUpperCase()),
    "",
  ).catch(() => "");
  return key !== "";
}

/**
 * Marks a voucher as synced, because the backend has its last change. Don't call it for a change
 * that the backend has refused: an unsynced voucher makes the next pull fetch all vouchers, which
 * corrects it.
 */
export async function markVoucherSynced(code: string): Promise<void> {
  const wanted = code.trim();
  if (wanted === "") return;
  const at = new Date().toISOString();
  await run("UPDATE ms_voucher SET syncDate = ? WHERE voucherCode = ? COLLATE NOCASE", [
    at,
    wanted,
  ]).catch(logAndReturn("mark a voucher as synced"));
}

/**
 * Marks a voucher as synced after a payment was reported, if the device isn't bound to a terminal.
 * A bound terminal reports each voucher separately, and marks it after that.
 */
export async function markVoucherSyncedIfUnbound(code: string): Promise<void> {
  if (!getBinding()) await markVoucherSynced(code);
}

/** The outbox key of a voucher's use. */
export const burnItemId = (orderClientId: string, code: string) =>
  `voucher-${orderClientId}-${code.trim().toUpperCase()}`;

/**
 * Where the idempotency key for a voucher's use is stored. Because of that key, the backend counts
 * each voucher of a sale only once.
 */
const burnStorageKey = (orderClientId: string, code: string) =>
  `tamboru.voucher.idem.${orderClientId}.${code}`;

/**
 * Returns the idempotency key for a voucher's use, and creates it at the first call. `code` must be
 * in capitals.
 */
export function getOrCreateBurnKey(orderClientId: string, code: string): Promise<string> {
  return updateJSON(burnStorageKey(orderClientId, code), "", (stored) => stored || uuidv7());
}

/**
 * Sends a request of this terminal. Returns null if it couldn't be sent or got no usable answer:
 * the caller may try again later.
 */
async function requestAsTerminal<T>(
  send: (terminalId: string) => Promise<TerminalApiResult<T> | null>,
): Promise<{ data: T } | { data?: undefined; isRefused: true } | null> {
  try {
    await loadBinding();
    const terminalId = getBinding()?.terminalId;
    if (!terminalId || getApiMode() !== "real") return null;
    const answer = await send(terminalId);
    if (answer?.ok) return { data: answer.data };
    return answer?.is === "refused" ? { isRefused: true } : null;
  } catch {
    return null;
  }
}
