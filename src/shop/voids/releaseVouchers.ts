import { keepFromPush } from "../../backend/outbox/askedLive";
import { dropItem } from "../../backend/outbox/outbox";
import { findWaiting } from "../../backend/outbox/waiting";
import { type JsonRecord, readText } from "../../base/reading";
import { isBurnTold, markVoucherKnown, releaseVoucherAtTerminal } from "../sales/burn";

/**
 * Tells the backend that the vouchers of a voided sale can be used again. Requests that fail stay
 * queued for the next push.
 */
export async function releaseVouchers(salesNum: string): Promise<void> {
  await Promise.all(
    findWaiting("voucher-release", { salesNum }).map(async ({ id, payload }) => {
      const leaveToPush = keepFromPush(id);
      if (await tellOfRelease(payload)) dropItem(id);
      leaveToPush();
    }),
  );
}

/** Sends a queued release of a voucher. Returns false if it has to be sent again. Never rejects. */
export async function tellOfRelease(release: JsonRecord): Promise<boolean> {
  const code = readText(release.code);
  const orderClientId = readText(release.orderClientId);
  const isTold = await isBurnTold(orderClientId, code);
  // This also removes the voucher's use from the outbox, if it is still queued there.
  const { posted, isRefused } = await releaseVoucherAtTerminal({ orderClientId, code });
  if (posted) await markVoucherKnown(code);
  if (posted || (isTold && !isRefused)) return posted;
  // Nothing is left to release. The backend has refused the release, or has never counted the
  // voucher for this sale, because another till has used it up.
  return true;
}
