import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { type TextKey, tr } from "../../base/i18n/lookup";
import { rp } from "../../base/money/format";
import { findOpenClaim, sendClaim, type VoucherLookupResult } from "./openClaims";
import type { VoucherEntry } from "./voucherList";
import { persistVoucherOp } from "./voucherOperations";
import { externalVoucher, validateOnlineVoucher, validateVoucherCode } from "./voucherRoutes";
import type { VoucherStatus } from "./voucherStatus";

export type { VoucherLookupResult } from "./openClaims";

/** A message about a voucher for the user. `tone`: its colour. */
export type VoucherMessage = { text: string; tone: "green" | "amber" | "red" };

type VoucherSearch = { news: VoucherMessage; result?: VoucherLookupResult };

const UNUSABLE_TEXTS: Partial<Record<VoucherStatus, TextKey>> = {
  kadaluwarsa: "vou_is_expired",
  terpakai: "vou_is_used",
  belum_berlaku: "vou_not_yet",
};

/**
 * Checks a typed code: first in `entries`. If the code isn't there and `isOnline` is true, asks one
 * issuer after the other until one accepts it: the merchant, its online vouchers, and partners. If
 * none does, but this till has claimed the code before, repeats that claim. Never rejects.
 */
export async function searchVoucher(
  typed: string,
  entries: readonly VoucherEntry[],
  isOnline: boolean,
): Promise<VoucherSearch> {
  const kode = typed.trim().toUpperCase();
  if (kode.length < 3) return { news: { tone: "amber", text: tr("vou_short") } };
  const entry = entries.find((each) => each.kode === kode);
  if (entry) return checkListedVoucher(entry);
  for (const checkWithIssuer of isOnline ? ISSUER_CHECKS : []) {
    const found = await checkWithIssuer(kode).catch(() => null);
    if (found) return found;
  }
  const openClaim = isOnline && (await findOpenClaim(kode));
  // This till has claimed the code before, so the issuer counts it as used. The issuer still
  // accepts a second claim by this till.
  if (openClaim && (await sendClaim(openClaim))?.ok)
    return toValidResult(VALID_TEXTS[openClaim.source], openClaim);
  return { news: unknownVoucherMessage(kode) };
}

export function unknownVoucherMessage(kode: string): VoucherMessage {
  return { tone: "red", text: fillPlaceholders(tr("vou_unknown"), { k: kode }) };
}

export function validVoucherMessage(kode: string, name: string): VoucherMessage {
  const values = { k: kode, v: name, l: tr("vou_lock_first") };
  return { tone: "green", text: fillPlaceholders(tr("vou_local_valid"), values) };
}

function checkListedVoucher(entry: VoucherEntry): VoucherSearch {
  const { kode, nama, nilai, minBelanja, status } = entry;
  const reason = UNUSABLE_TEXTS[status];
  if (reason) return { news: { tone: "red", text: fillPlaceholders(tr(reason), { k: kode }) } };
  void persistVoucherOp("validate", entry);
  return {
    news: validVoucherMessage(kode, nama),
    result: createLookupResult("local", kode, { amount: nilai, minSpend: minBelanja }),
  };
}

const VALID_TEXTS = {
  local: "vou_server_valid",
  online: "vou_online_valid",
  external: "vou_ext_valid",
} as const satisfies Record<VoucherLookupResult["source"], TextKey>;

const ISSUER_CHECKS: readonly ((kode: string) => Promise<VoucherSearch | null>)[] = [
  async (kode) => {
    const check = await validateVoucherCode(kode, 0);
    return check.ok
      ? toValidResult(VALID_TEXTS.local, createLookupResult("local", kode, check))
      : null;
  },
  async (kode) => {
    const check = await validateOnlineVoucher(kode, 0);
    const isValid = check.ok && !check.fromDummy;
    return isValid
      ? toValidResult(VALID_TEXTS.online, createLookupResult("online", kode, check))
      : null;
  },
  async (kode) => {
    const { ok, amount, fromDummy } = await externalVoucher("validate", kode);
    const result = createLookupResult("external", kode, { amount, minSpend: 0 });
    return ok && !fromDummy ? toValidResult(VALID_TEXTS.external, result) : null;
  },
];

function toValidResult(key: TextKey, result: VoucherLookupResult): VoucherSearch {
  const { kode, amount, minSpend } = result;
  const values = { k: kode, a: rp(amount), m: rp(minSpend), l: tr("vou_lock_first") };
  return { news: { tone: "green", text: fillPlaceholders(tr(key), values) }, result };
}

function createLookupResult(
  source: VoucherLookupResult["source"],
  kode: string,
  { amount, minSpend }: { amount: number; minSpend: number },
): VoucherLookupResult {
  return { source, kode, amount, minSpend, salesNum: `TRX-${Date.now()}` };
}
