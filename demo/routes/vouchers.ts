/*
 * Checks, redeems, locks and restores the vouchers kept in the merchant's `floor`. The preview
 * route refuses with an error code, while the validation routes answer with a `valid` flag. The
 * routes made by `createVoucherRoute` run a callback on the voucher and report in a flag of their
 * own whether it worked. Both factories tie a path to one issuer, so a voucher of another issuer
 * is treated like an unknown code.
 */
import { readRecord, readText, readWhole } from "../../src/base/reading";
import type { DemoFloor } from "../floor";
import { isForBranch, ok, type Route, refuse } from "../route";
import {
  type DemoVoucher,
  discountOn,
  findVoucher,
  isUsable,
  redeemVoucher,
  undoRedemption,
} from "../vouchers";

export const voucherRoutes: Route[] = [
  {
    method: "POST",
    path: "api/merchant/orders/pos/validate-voucher-preview",
    signedIn: true,
    handle(request, { floor }) {
      const { voucherCode, subtotal: sent, items } = readRecord(request.body);
      const subtotal = readWhole(sent);
      // The items only have to be present. The discount is worked out from the subtotal that was
      // sent, not from their prices.
      if (subtotal <= 0 || !Array.isArray(items) || items.length === 0) {
        return refuse(422, "VALIDATION_ERROR", "Voucher butuh order dengan item.");
      }
      const voucher = findVoucher(floor, readText(voucherCode));
      // For an unknown code, `voucher?.issuer` is undefined and so differs from `merchant`. This
      // one check therefore covers a missing voucher too, and the lines below can rely on having
      // one.
      if (voucher?.issuer !== "merchant" || !isForBranch(request, voucher)) {
        return refuse(404, "VOUCHER_NOT_FOUND", "Voucher tidak ditemukan.");
      }
      if (!isUsable(voucher)) {
        return refuse(409, "VOUCHER_USED_UP", "Voucher sudah habis atau tidak berlaku.");
      }
      // The minimum itself is enough: with a `minSpend` of 50,000, a subtotal of 49,999 is refused
      // and 50,000 passes.
      if (subtotal < voucher.minSpend) {
        return refuse(422, "MIN_ORDER", "Belanja belum mencapai minimum voucher.", {
          minOrderAmount: voucher.minSpend,
        });
      }
      return ok({
        discountAmount: discountOn(voucher, subtotal),
        label: voucher.label,
        eligibleSubtotal: subtotal,
      });
    },
  },
  createValidationRoute("posv1/qel-voucher/validate", "merchant"),
  createValidationRoute("qel_api/voucher/validate-online-voucher-pos-payment", "online"),
  createValidationRoute("qel_api/external-voucher/validate", "partner"),
  createVoucherRoute(
    "qel_api/voucher/claim-online-voucher-pos-payment",
    "online",
    "claimed",
    redeemVoucher,
  ),
  createVoucherRoute("qel_api/external-voucher/burn", "partner", "burned", redeemVoucher),
  createVoucherRoute("qel_api/external-voucher/unburn", "partner", "unburned", (book, voucher) =>
    undoRedemption(book, voucher),
  ),
  createVoucherRoute("posv1/qel-voucher/burn", "merchant", "ok", redeemVoucher),
  createVoucherRoute("posv1/qel-voucher/lock", "merchant", "locked", (_book, voucher) => {
    // A second lock fails and is answered with `locked: false`, so only one holder gets the
    // voucher until it is unlocked.
    if (voucher.isLocked || !isUsable(voucher)) return false;
    voucher.isLocked = true;
    return true;
  }),
  createVoucherRoute("posv1/qel-voucher/unlock", "merchant", "ok", (book, voucher) => {
    voucher.isLocked = false;
    // The voucher may have been redeemed already, before its sale had a number. That is undone too.
    undoRedemption(book, voucher, "");
    return true;
  }),
  {
    method: "POST",
    path: "qel_api/voucher/claim-voucher-template",
    once: true,
    handle({ body }, { floor }) {
      const { templateId, salesNum } = readRecord(body);
      const voucher = findVoucher(floor, readText(templateId));
      // `redeemVoucher` runs only if a voucher was found. An unknown template is answered with
      // `claimed: false` and an amount of 0, not with an error.
      const claimed = !!voucher && !!redeemVoucher(floor, voucher, readText(salesNum));
      return ok({ templateId, code: voucher?.code, claimed, amount: claimed ? voucher.amount : 0 });
    },
  },
];

/**
 * Makes a route that checks whether a voucher can be used. A locked voucher counts as usable. An
 * unknown code is answered with `valid: false` instead of a 404: after a 404, the till would check
 * the code by its own data.
 */
function createValidationRoute(path: string, issuer: DemoVoucher["issuer"]): Route {
  return {
    method: "POST",
    path,
    handle(request, { floor }) {
      const { code: sentCode, kode, grandTotal: sent } = readRecord(request.body);
      // `kode` counts only if `code` is missing or null; an empty `code` is used as it is.
      const code = sentCode ?? kode;
      const voucher = findVoucher(floor, readText(code));
      if (voucher?.issuer !== issuer || !isForBranch(request, voucher) || !isUsable(voucher)) {
        return ok({ code, valid: false, amount: 0, minSpend: 0 });
      }
      const { percent, amount, minSpend } = voucher;
      // Without a bill, the till only asks for the voucher's value.
      const grandTotal = readWhole(sent);
      // Without a bill, the minimum doesn't apply. With a `minSpend` of 50,000, a total of 0 is
      // valid, 40,000 is not and 50,000 is.
      const isEnough = grandTotal === 0 || grandTotal >= minSpend;
      // With a bill, the amount is the discount on it; without one, or when that discount is 0, it
      // is the voucher's own amount. For a percentage voucher, that amount is also sent as the
      // maximum, next to the rate.
      return ok({
        code: voucher.code,
        valid: isEnough,
        amount: isEnough ? (grandTotal && discountOn(voucher, grandTotal)) || amount : 0,
        minSpend,
        ...(percent && { rate: percent, maxAmount: amount }),
      });
    },
  };
}

/**
 * `flag` names the answer's field for the result, such as `burned`. `apply` may return anything: a
 * truthy value, be it a redemption or `true`, counts as done.
 */
function createVoucherRoute(
  path: string,
  issuer: DemoVoucher["issuer"],
  flag: string,
  apply: (book: DemoFloor, voucher: DemoVoucher, salesNum: string) => unknown,
): Route {
  return {
    method: "POST",
    path,
    once: true,
    handle({ body }, { floor }) {
      const { code: sent, kode, salesNum } = readRecord(body);
      const code = sent ?? kode;
      const voucher = findVoucher(floor, readText(code));
      // `apply` isn't called for an unknown code or another issuer's voucher, so those requests
      // change nothing and get a false flag with an amount of 0.
      const isDone = voucher?.issuer === issuer && !!apply(floor, voucher, readText(salesNum));
      return ok({ code, salesNum, [flag]: isDone, amount: isDone ? voucher.amount : 0 });
    },
  };
}
