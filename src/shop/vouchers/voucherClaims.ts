import { getDb, initDb, queryFirst } from "../../base/db/database";
import { insertRecords } from "../../base/db/insertRecords";
import { logAndReturn } from "../../base/failures";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { tCur, tr } from "../../base/i18n/lookup";
import { readCount } from "../../base/reading";
import type { AppliedVoucher } from "./appliedVoucher";
import { deleteOpenClaim, sendClaim } from "./openClaims";
import { CLAIMED_ID_PREFIX } from "./voucherList";
import { externalVoucher } from "./voucherRoutes";
import {
  unknownVoucherMessage,
  type VoucherLookupResult,
  type VoucherMessage,
} from "./voucherSearch";

/**
 * The result of a claim. `voucher`: the voucher for the bill. It is missing if the claim failed;
 * `news` then says why.
 */
type VoucherClaim = {
  news: VoucherMessage;
  voucher?: AppliedVoucher;
  /** Whether the issuer may have counted the voucher as used, although its answer is missing. */
  mayBeUsed?: boolean;
};

/**
 * Claims an online voucher or a partner's voucher, so that only this guest can use it. Never
 * rejects.
 */
export async function claimVoucher(result: VoucherLookupResult): Promise<VoucherClaim> {
  const { source, kode, amount, minSpend } = result;
  const isOnline = source === "online";
  try {
    // Checked before the claim, because a claim uses up the voucher.
    if (await isStored(kode)) return { news: { tone: "amber", text: tr("vou_local_exists") } };
  } catch {
    return { news: unknownVoucherMessage(kode) };
  }
  const claim = await sendClaim(result);
  if (!claim) {
    const text = fillPlaceholders(tr("vou_unanswered"), { k: kode });
    return { news: { tone: "amber", text }, mayBeUsed: true };
  }
  if (!claim.ok) return { news: unknownVoucherMessage(kode) };
  await persistSingleUseVoucher(kode, amount);
  await deleteOpenClaim(kode);
  return {
    news: { tone: "green", text: tr(isOnline ? "vou_online_claim_ok" : "vou_ext_burn_ok") },
    voucher: {
      code: kode,
      amount,
      kind: tCur("vou_kind_discount"),
      ...(minSpend !== 0 && { minSpend }),
    },
  };
}

/**
 * Releases a partner's voucher that the partner may have counted as used. Returns a message for the
 * user, or null if the partner didn't confirm it. Never rejects.
 */
export async function releasePartnerVoucher(
  result: VoucherLookupResult,
): Promise<VoucherMessage | null> {
  const { kode, salesNum } = result;
  const answer = await externalVoucher("unburn", kode, salesNum).catch(() => null);
  if (!answer?.ok || answer.fromDummy) return null;
  await deleteOpenClaim(kode);
  return { tone: "green", text: tr("vou_ext_unburn_ok") };
}

/**
 * Releases a partner's voucher that was claimed but isn't on a bill. An online voucher can't be
 * released. It stays stored on this device, and so does a voucher whose release the partner doesn't
 * confirm. So the guest can still use it. Never rejects.
 */
export async function releaseUnusedClaim(result: VoucherLookupResult): Promise<void> {
  if (result.source !== "external" || !(await releasePartnerVoucher(result))) return;
  await getDb()
    .run("DELETE FROM ms_voucher WHERE id = ?", [claimedVoucherId(result.kode)])
    .catch(logAndReturn("delete a partner's voucher"));
}

const claimedVoucherId = (kode: string) => `${CLAIMED_ID_PREFIX}${kode}`;

async function isStored(kode: string): Promise<boolean> {
  await initDb();
  const sql = "SELECT id FROM ms_voucher WHERE UPPER(voucherCode) = ?";
  return (await queryFirst(sql, [kode])) !== null;
}

/**
 * Stores a claimed voucher, because the sale looks it up in the database. If this fails, the
 * guest's bill still gets the voucher.
 */
async function persistSingleUseVoucher(kode: string, amount: number): Promise<void> {
  const row = {
    id: claimedVoucherId(kode),
    voucherCode: kode,
    voucherName: kode,
    amount: readCount(amount),
    quota: 1,
    status: "available",
    syncDate: null,
  };
  await insertRecords(getDb(), "ms_voucher", [row]).catch(logAndReturn("store a claimed voucher"));
}
