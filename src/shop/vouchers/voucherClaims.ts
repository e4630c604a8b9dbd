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

/** `voucher`: what the bill gets; without it the news tells why. */
type VoucherClaim = {
  news: VoucherNews;
  voucher?: AppliedVoucher;
  /** The issuer may have counted it as used, although it didn't say so. */
  mayBeUsed?: boolean;
};

/** Uses a voucher that others have issued. From then on it is this guest's alone. Never fails. */
export async function claimVoucher(result: VoucherLookupResult): Promise<VoucherClaim> {
  const { source, kode, amount, minSpend } = result;
  const isOnline = source === "online";
  try {
    // Before anything is used up.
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

/** Gives back what a partner may have counted as used. Never fails. */
export async function releaseVoucher(result: VoucherLookupResult): Promise<VoucherNews | null> {
  const { kode, salesNum } = result;
  const answer = await externalVoucher("unburn", kode, salesNum).catch(() => null);
  if (!answer?.ok || answer.fromDummy) return null;
  await endClaim(kode);
  return { tone: "green", text: tr("vou_ext_unburn_ok") };
}

/**
 * For a claim that has no bill any more. What its issuer doesn't take back stays among this device's vouchers, where
 * its guest can still use it. Never fails.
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

/** The sale looks it up there. If that fails, the guest still gets what was used up for him. */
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
