import { keepFromPush } from "../../backend/outbox/askedLive";
import { dropItem } from "../../backend/outbox/outbox";
import { findWaiting } from "../../backend/outbox/waiting";
import { type JsonRecord, readText } from "../../base/reading";
import { isBurnTold, markVoucherKnown, releaseVoucherAtTerminal } from "../sales/burn";

/** Gives the backend back what a voided sale has used; what it doesn't hear now waits for the push. */
export async function releaseVouchers(salesNum: string): Promise<void> {
  await Promise.all(
    findWaiting("voucher-release", { salesNum }).map(async ({ id, payload }) => {
      const leaveToPush = keepFromPush(id);
      if (await tellOfRelease(payload)) dropItem(id);
      leaveToPush();
    }),
  );
}

/** Whether nothing is left to tell. Never rejects. */
export async function tellOfRelease(release: JsonRecord): Promise<boolean> {
  const code = readText(release.code);
  const orderClientId = readText(release.orderClientId);
  const isTold = await isBurnTold(orderClientId, code);
  // In any case it takes a use that still waits out of the outbox.
  const { posted, isRefused } = await releaseVoucherAtTerminal({ orderClientId, code });
  if (posted) await markVoucherKnown(code);
  if (posted || (isTold && !isRefused)) return posted;
  // The backend has never counted it for this sale: another till may have used it up.
  return true;
}
