import { getDb, initDb, queryFirst } from "../../base/db/database";
import { insertRecords } from "../../base/db/insertRecords";
import { noteFailure } from "../../base/failures";
import { fill } from "../../base/i18n/fill";
import { tCur, tr } from "../../base/i18n/lookup";
import { readCount } from "../../base/reading";
import type { AppliedVoucher } from "./appliedVoucher";
import { endClaim, sendClaim } from "./openClaims";
import { CLAIMED } from "./voucherList";
import { externalVoucher } from "./voucherRoutes";
import { unknownVoucher, type VoucherLookupResult, type VoucherNews } from "./voucherSearch";

/**
 * The result of a claim. `voucher`: the voucher for the bill. It is missing if the claim failed;
 * `news` then says why.
 */
type VoucherClaim = {
  news: VoucherNews;
  voucher?: AppliedVoucher;
  /** Whether the issuer may have counted the voucher as used, although its answer is missing. */
  mayBeUsed?: boolean;
};

/** Claims a voucher of another issuer, so that only this guest can use it. Never rejects. */
export async function claimVoucher(result: VoucherLookupResult): Promise<VoucherClaim> {
  const { source, kode, amount, minSpend } = result;
  const isOnline = source === "online";
  try {
    // Checked before the claim, because a claim uses up the voucher.
    if (await isStored(kode)) return { news: { tone: "amber", text: tr("vou_local_exists") } };
  } catch {
    return { news: unknownVoucher(kode) };
  }
  const claim = await sendClaim(result);
  if (!claim) {
    const text = fill(tr("vou_unanswered"), { k: kode });
    return { news: { tone: "amber", text }, mayBeUsed: true };
  }
  if (!claim.ok) return { news: unknownVoucher(kode) };
  await persistSingleUseVoucher(kode, amount);
  await endClaim(kode);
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
export async function releaseVoucher(result: VoucherLookupResult): Promise<VoucherNews | null> {
  const { kode, salesNum } = result;
  const answer = await externalVoucher("unburn", kode, salesNum).catch(() => null);
  if (!answer?.ok || answer.fromDummy) return null;
  await endClaim(kode);
  return { tone: "green", text: tr("vou_ext_unburn_ok") };
}

/**
 * Releases a claimed voucher whose bill no longer exists. If its issuer doesn't take it back, the
 * voucher stays stored on this device, so that the guest can still use it. Never rejects.
 */
export async function returnClaim(result: VoucherLookupResult): Promise<void> {
  if (result.source !== "external" || !(await releaseVoucher(result))) return;
  await getDb()
    .run("DELETE FROM ms_voucher WHERE id = ?", [claimedId(result.kode)])
    .catch(noteFailure("forget a partner's voucher"));
}

const claimedId = (kode: string) => `${CLAIMED}${kode}`;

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
    id: claimedId(kode),
    voucherCode: kode,
    voucherName: kode,
    amount: readCount(amount),
    quota: 1,
    status: "available",
    syncDate: null,
  };
  await insertRecords(getDb(), "ms_voucher", [row]).catch(
    noteFailure("keep another merchant's voucher"),
  );
}
