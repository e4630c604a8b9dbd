/**
 * Vouchers of others that this till has claimed, by their codes, until a guest has them. Their issuer takes them for
 * used up by then, and only under the same number he knows whose they are.
 */

import { noteFailure } from "../../base/failures";
import { getJSON, updateJSON } from "../../base/store";
import { claimOnlineVoucher, externalVoucher, type VoucherOpResult } from "./voucherRoutes";

export type VoucherLookupResult = {
  /** Who knows the code: the merchant's own vouchers, his online ones, or a partner. */
  source: "local" | "online" | "external";
  kode: string;
  amount: number;
  minSpend: number;
  /** Under it the voucher is used, once for all attempts. */
  salesNum: string;
  /** A partner may have counted it as used. */
  mayBeUsed?: boolean;
};

const KEY = "tamboru.voucher.claims";

type OpenClaims = Readonly<Record<string, VoucherLookupResult>>;

export async function findOpenClaim(kode: string): Promise<VoucherLookupResult | undefined> {
  return (await getJSON<OpenClaims>(KEY, {}))[kode];
}

/** null without an answer. The claim stays open unless it is refused. */
export async function sendClaim(result: VoucherLookupResult): Promise<VoucherOpResult | null> {
  const { source, kode, salesNum } = result;
  // Before it is sent: the app may end meanwhile.
  await change((claims) => ({ ...claims, [kode]: result }));
  const answer = await (source === "online"
    ? claimOnlineVoucher(kode, salesNum)
    : externalVoucher("burn", kode, salesNum)
  ).catch(() => null);
  if (!answer || answer.fromDummy) return null;
  if (!answer.ok) await endClaim(kode);
  return answer;
}

export function endClaim(kode: string): Promise<void> {
  return change(({ [kode]: _, ...others }) => others);
}

async function change(toNext: (claims: OpenClaims) => OpenClaims): Promise<void> {
  await updateJSON(KEY, {}, toNext).catch(noteFailure("keep a voucher's claim"));
}
