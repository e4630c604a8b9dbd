import { ApiPath } from "../../backend/api/apiPath";
import { askOlderRoute } from "../../backend/api/olderRequest";
import { requestWithShortTimeout } from "../../backend/api/requestResult";
import { firstText, readNumber, readRecord, readWhole } from "../../base/reading";
import { checkVoucherLocally, hasOngkirWord, type VoucherCheck } from "./localVoucherCheck";

export type { VoucherCheck } from "./localVoucherCheck";

/**
 * Asks the backend whether a code can be used on a bill. Without a usable answer, this device
 * decides, so that the guest doesn't have to wait. It then refuses every code if `grandTotal` is 0.
 */
export async function validateVoucherCode(code: string, grandTotal: number): Promise<VoucherCheck> {
  const body = { code, grandTotal: readWhole(grandTotal) };
  const answer = await requestWithShortTimeout(ApiPath.voucherValidate, { body });
  // A 404 means that the backend doesn't have this route. It says nothing about the code.
  const isRefused =
    answer.is === "refused" && answer.status !== 404 && readRecord(answer.body).success === false;
  if (answer.is !== "taken" && !isRefused) return checkVoucherLocally(code, grandTotal);
  const data = readRecord(answer.is === "taken" && answer.data);
  const amount = readWhole(data.amount);
  const kind = firstText([data], ["kind", "promoType"]);
  const rate = readNumber(data.rate);
  const maxAmount = readWhole(data.maxAmount);
  return {
    ok: data.valid === true && amount > 0,
    amount,
    minSpend: readWhole(data.minSpend),
    fromDummy: false,
    kind: hasOngkirWord(kind, code) ? "Ongkir" : kind,
    ...(rate > 0 && Number.isFinite(rate) && { rate: Math.min(100, rate) }),
    ...(maxAmount > 0 && { maxAmount }),
  };
}

export type OnlineVoucherCheck = {
  ok: boolean;
  amount: number;
  minSpend: number;
  fromDummy: boolean;
};

/**
 * Checks one of the merchant's online vouchers. If `fromDummy` is true, the backend gave no usable
 * answer: the result is made up, and the voucher must not be accepted. Rejects on a device without
 * a server.
 */
export async function validateOnlineVoucher(
  code: string,
  grandTotal: number,
): Promise<OnlineVoucherCheck> {
  const body = { code, grandTotal: readWhole(grandTotal) };
  const { data, fromDummy } = await askOlderRoute(ApiPath.voucherOnlineValidate, body);
  const amount = readWhole(data.amount);
  const ok = data.valid === true && amount > 0;
  return { ok, amount, minSpend: readWhole(data.minSpend), fromDummy };
}

export type VoucherOpResult = { ok: boolean; amount: number; fromDummy: boolean };

/**
 * Claims an online voucher, which uses it up. `salesNum`: the number of the claim, not of an order.
 * If `fromDummy` is true, the backend gave no usable answer: it may have counted the voucher as
 * used. Rejects on a device without a server.
 */
export async function claimOnlineVoucher(code: string, salesNum: string): Promise<VoucherOpResult> {
  const { data, fromDummy } = await askOlderRoute(ApiPath.voucherOnlineClaim, { code, salesNum });
  return { ok: data.claimed === true, amount: readWhole(data.amount), fromDummy };
}

const PARTNER_ROUTES = {
  validate: { path: ApiPath.extVoucherValidate, flag: "valid" },
  burn: { path: ApiPath.extVoucherBurn, flag: "burned" },
  unburn: { path: ApiPath.extVoucherUnburn, flag: "unburned" },
} as const;

/**
 * Checks, uses up or releases a partner's voucher. If `fromDummy` is true, the backend gave no
 * usable answer, and `ok` says nothing. Rejects on a device without a server.
 */
export async function externalVoucher(
  op: keyof typeof PARTNER_ROUTES,
  code: string,
  salesNum?: string,
): Promise<VoucherOpResult> {
  const { path, flag } = PARTNER_ROUTES[op];
  const body = { code, ...(salesNum && { salesNum }) };
  const { data, fromDummy } = await askOlderRoute(path, body);
  return { ok: data[flag] === true, amount: readWhole(data.amount), fromDummy };
}
