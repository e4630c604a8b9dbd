/**
 * Stores which online vouchers and partners' vouchers this till is claiming, in case the issuer's
 * answer gets lost. The issuer counts a voucher as used as soon as it is claimed. It accepts a
 * second claim only under the same `salesNum`.
 */

import { logAndReturn } from "../../base/failures";
import { getJSON, updateJSON } from "../../base/store";
import { claimOnlineVoucher, externalVoucher, type VoucherOpResult } from "./voucherRoutes";

export type VoucherLookupResult = {
  /**
   * Where the code was found: among the merchant's own vouchers, among its online vouchers, or at a
   * partner.
   */
  source: "local" | "online" | "external";
  kode: string;
  amount: number;
  minSpend: number;
  /**
   * The number under which the voucher is claimed. It is made up for the claim, and isn't the
   * number of an order. A claim that is repeated with the same number doesn't use the voucher
   * twice.
   */
  salesNum: string;
  /** Whether the issuer may have counted the voucher as used, although its answer is missing. */
  mayBeUsed?: boolean;
};

const KEY = "tamboru.voucher.claims";

type OpenClaims = Readonly<Record<string, VoucherLookupResult>>;

export async function findOpenClaim(kode: string): Promise<VoucherLookupResult | undefined> {
  return (await getJSON<OpenClaims>(KEY, {}))[kode];
}

/**
 * Sends a claim to the voucher's issuer. Returns null without a usable answer. The claim stays
 * stored unless the issuer refuses it.
 */
export async function sendClaim(result: VoucherLookupResult): Promise<VoucherOpResult | null> {
  const { source, kode, salesNum } = result;
  // Stored before it is sent, because the app may end before the answer arrives.
  await updateClaims((claims) => ({ ...claims, [kode]: result }));
  const answer = await (source === "online"
    ? claimOnlineVoucher(kode, salesNum)
    : externalVoucher("burn", kode, salesNum)
  ).catch(() => null);
  if (!answer || answer.fromDummy) return null;
  if (!answer.ok) await deleteOpenClaim(kode);
  return answer;
}

export function deleteOpenClaim(kode: string): Promise<void> {
  return updateClaims(({ [kode]: _, ...others }) => others);
}

async function updateClaims(toNext: (claims: OpenClaims) => OpenClaims): Promise<void> {
  await updateJSON(KEY, {}, toNext).catch(logAndReturn("store a voucher's claim"));
}
