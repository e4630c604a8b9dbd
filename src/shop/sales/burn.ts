import { getApiMode } from "../../backend/api/apiMode";
import type { TerminalApiResult } from "../../backend/api/terminalApi";
import { dropItem } from "../../backend/outbox/outbox";
import { run } from "../../base/db/database";
import { uuidv7 } from "../../base/ids";
import { getJSON, setJSON, updateJSON } from "../../base/store";
import { withTimeout } from "../../base/withTimeout";
import { getBinding, loadBinding } from "../../session/binding";
import { burnTerminalVoucher, releaseTerminalVoucher } from "./terminalSales";

/**
 * Tells the backend that a sale has used a voucher, and that a cancelled one has not. Nobody waits
 * for it. A use that doesn't get through waits in the outbox (`voucherBurns.ts`).
 */

export type BurnResult = { posted: boolean; redemptionId: string; duplicate: false };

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
  if (!answer) return notPosted;
  const redemptionId = answer.redemptionId.trim();
  if (redemptionId !== "") {
    await setJSON(`tamboru.voucher.redemption.${orderClientId}.${code}`, redemptionId);
  }
  return { ...notPosted, posted: true, redemptionId };
}

export type ReleaseResult = { posted: boolean; released: boolean };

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
  return { posted: answer !== null, released: answer?.released ?? false };
}

/** The backend has counted the voucher's last change as well: from here on its quota holds. */
export async function markVoucherKnown(code: string): Promise<void> {
  const wanted = code.trim();
  if (wanted === "") return;
  const at = new Date().toISOString();
  await run("UPDATE ms_voucher SET syncDate = ? WHERE voucherCode = ? COLLATE NOCASE", [
    at,
    wanted,
  ]).catch(() => {});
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

/** null when the backend has not taken it, for whatever reason. */
async function ask<T>(
  send: (terminalId: string) => Promise<TerminalApiResult<T> | null>,
): Promise<T | null> {
  try {
    await loadBinding();
    const terminalId = getBinding()?.terminalId.trim();
    if (!terminalId || getApiMode() !== "real") return null;
    const answer = await withTimeout(send(terminalId));
    return answer?.ok && !answer.fromDummy ? answer.data : null;
  } catch {
    return null;
  }
}
