/**
 * Tells the backend that a sale has used a voucher, and that a cancelled one has not. Nobody waits
 * for it. A use that doesn't get through waits in the outbox (`voucherBurns.ts`).
 */

import { getApiMode } from "../../backend/api/apiMode";
import type { TerminalApiResult } from "../../backend/api/terminalApi";
import { dropItem } from "../../backend/outbox/outbox";
import { run } from "../../base/db/database";
import { noteFailure } from "../../base/failures";
import { uuidv7 } from "../../base/ids";
import { getJSON, setJSON, updateJSON } from "../../base/store";
import { getBinding, loadBinding } from "../../session/binding";
import { burnTerminalVoucher, releaseTerminalVoucher } from "./terminalSales";

type BurnResult = { posted: boolean; redemptionId: string; duplicate: false };

export async function burnVoucherAtTerminal(burn: {
  code: string;
  /** The client id of the sale. */
  orderClientId: string;
}): Promise<BurnResult> {
  const notPosted: BurnResult = { posted: false, redemptionId: "", duplicate: false };
  const code = burn.code.trim().toUpperCase();
  const orderClientId = burn.orderClientId.trim();
  if (code === "" || orderClientId === "") return notPosted;
  const answer = await ask(async (terminalId) => {
    const idempotencyKey = await drawBurnKey(orderClientId, code);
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
  /** The backend has said no, and would say so again. */
  isRefused?: true;
};

/** Gives back what was used under the key, or else what this device has used of the code. */
export async function releaseVoucherAtTerminal(release: {
  orderClientId: string;
  code?: string;
  idempotencyKey?: string;
}): Promise<ReleaseResult> {
  const code = release.code?.trim().toUpperCase() ?? "";
  const orderClientId = release.orderClientId.trim();
  if (orderClientId === "") return { posted: false, released: false };
  dropItem(burnItemId(orderClientId, code));
  const answer = await ask(async (terminalId) => {
    const key =
      release.idempotencyKey?.trim() ||
      (code && (await getJSON(keyPlace(orderClientId, code), "")));
    return key ? releaseTerminalVoucher(terminalId, key) : null;
  });
  if (!answer?.data) return { posted: false, released: false, ...answer };
  return { posted: true, released: answer.data.released };
}

/** Whether this device has asked the backend to count the voucher for that order. */
export async function isBurnTold(orderClientId: string, code: string): Promise<boolean> {
  const key = await getJSON(keyPlace(orderClientId.trim(), code.trim().toUpperCase()), "").catch(
    () => "",
  );
  return key !== "";
}

/**
 * The backend has counted the voucher's last change as well, and its next answer holds it. Of what it has refused, it
 * wouldn't tell by itself: that stays marked as changed, and a pull asks for everything.
 */
export async function markVoucherKnown(code: string): Promise<void> {
  const wanted = code.trim();
  if (wanted === "") return;
  const at = new Date().toISOString();
  await run("UPDATE ms_voucher SET syncDate = ? WHERE voucherCode = ? COLLATE NOCASE", [
    at,
    wanted,
  ]).catch(noteFailure("mark a voucher as known"));
}

/** A terminal tells of a voucher's use by itself, and hears there what became of it. Elsewhere the payment tells it. */
export async function markVoucherSettled(code: string): Promise<void> {
  if (!getBinding()) await markVoucherKnown(code);
}

/** Under this key the use of a voucher waits in the outbox. */
export const burnItemId = (orderClientId: string, code: string) =>
  `voucher-${orderClientId}-${code.trim().toUpperCase()}`;

/** The backend books each voucher of a sale once under the key that is kept here. */
const keyPlace = (orderClientId: string, code: string) =>
  `tamboru.voucher.idem.${orderClientId}.${code}`;

/** The same for each attempt. The code is in capitals. */
export function drawBurnKey(orderClientId: string, code: string): Promise<string> {
  return updateJSON(keyPlace(orderClientId, code), "", (known) => known || uuidv7());
}

/** null when the backend hasn't judged, and is to be asked again. */
async function ask<T>(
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
