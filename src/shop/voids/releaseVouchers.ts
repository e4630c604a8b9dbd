import { lockForDirectSend } from "../../backend/outbox/directSends";
import { removeOutboxItem } from "../../backend/outbox/outbox";
import { findUnsentItems } from "../../backend/outbox/unsentItems";
import { type JsonRecord, readText } from "../../base/reading";
import { releaseVoucherAtTerminal, wasBurnSent } from "../sales/burn";

/**
 * Releases the vouchers of a voided sale in the backend, so that guests can use them again.
 * Requests without a usable answer stay queued for the next push.
 */
export async function releaseVouchers(salesNum: string): Promise<void> {
  await Promise.all(
    findUnsentItems("voucher-release", { salesNum }).map(async ({ id, payload }) => {
      const unlock = lockForDirectSend(id);
      if (await sendVoucherRelease(payload)) removeOutboxItem(id);
      unlock();
    }),
  );
}

/**
 * Sends a queued release of a voucher. Returns false if it has to be sent again. Never rejects. The
 * voucher isn't marked as synced: the backend may have released it by itself before, and then only
 * a pull of all vouchers corrects the quota on this device.
 */
export async function sendVoucherRelease(release: JsonRecord): Promise<boolean> {
  const code = readText(release.code);
  const orderClientId = readText(release.orderClientId);
  const wasReported = await wasBurnSent(orderClientId, code);
  // If the report that the sale has used the voucher is still queued, this also removes that
  // report.
  const { posted, isRefused } = await releaseVoucherAtTerminal({ orderClientId, code });
  if (posted || (wasReported && !isRefused)) return posted;
  // Nothing is left to release: the backend has refused the release, or it has never counted the
  // voucher for this sale. For example, another till may have used it up.
  return true;
}
