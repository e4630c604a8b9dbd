import { dbNowInTz } from "../../src/base/time/format";
import { localMemberKeyOf, tierOf } from "../customers";
import { createPullRoute, type PullSource, toNumberFlag } from "../pull";
import type { Route } from "../route";
import { accessRulesOf, staffOf } from "../staff";
import { type DemoVoucher, isUsable } from "../vouchers";

/**
 * The routes with which devices pull a branch's staff, access rules, members, vouchers and
 * promotions.
 */
export const peopleRoutes: Route[] = [
  createPullRoute("main/get-user", ({ branch, merchant }) =>
    staffOf(merchant, branch).map(({ id, username, name, role }) => ({
      userId: id,
      username,
      nama: name,
      role,
      branchId: branch.id,
      flagActive: 1,
    })),
  ),
  createPullRoute("main/get-user-access", ({ branch, merchant }) =>
    accessRulesOf(merchant, branch).map(([userId, accessKey, isAllowed]) => ({
      userId,
      accessKey,
      flagAllow: toNumberFlag(isAllowed),
    })),
  ),
  createPullRoute("main/get-member", ({ branch, merchant }) =>
    merchant.customers
      .filter(({ branchId, loyaltyMember }) => branchId === branch.id && loyaltyMember)
      .map((member) => ({
        memberId: localMemberKeyOf(member),
        name: member.name,
        phone: member.phone,
        phoneMasked: member.phone.replace(/\d{4}(?=\d)/g, "$&-"),
        tier: tierOf(member),
        balance: member.depositBalance,
        depositBalance: member.depositBalance,
        points: member.pointsBalance,
      })),
  ),
  createPullRoute(
    "main/get-voucher",
    (source) =>
      vouchersOf(source, false).map((voucher) => ({
        voucherId: voucher.code,
        code: voucher.code,
        name: voucher.label,
        amount: voucher.amount,
        quota: voucher.quota,
        ...validityOf(source, voucher),
        status: statusOf(voucher),
      })),
    ({ merchant }, { code }) => {
      const uses = merchant.floor.redemptions.filter((each) => each.code === code);
      return uses.length + uses.filter(({ isReleased }) => isReleased).length;
    },
  ),
  createPullRoute("main/get-promotion", (source) =>
    vouchersOf(source, true).map((voucher) => ({
      promoId: voucher.code,
      code: voucher.code,
      name: voucher.label,
      type: voucher.percent ? "percent" : voucher.isForDelivery ? "ongkir" : "nominal",
      value: voucher.percent ?? voucher.amount,
      maxAmount: voucher.amount,
      minSpend: voucher.minSpend,
      ...validityOf(source, voucher),
      flagActive: toNumberFlag(isUsable(voucher)),
    })),
  ),
];

/**
 * The merchant's own vouchers. Those of other issuers aren't listed: only the issuer knows them.
 * `isPublic`: returns promotions instead of guests' own vouchers.
 */
const vouchersOf = ({ branch, merchant }: PullSource, isPublic: boolean) =>
  merchant.floor.vouchers.filter(
    (each) =>
      each.branchId === branch.id && each.issuer === "merchant" && !!each.isPublic === isPublic,
  );

function validityOf({ branch }: PullSource, { validFrom, validTo }: DemoVoucher) {
  const local = (time: string) => dbNowInTz(new Date(time), branch.timezone);
  return { validFrom: local(validFrom), validTo: local(validTo) };
}

function statusOf(voucher: DemoVoucher): "available" | "locked" | "used" | "expired" {
  if (voucher.isLocked) return "locked";
  if (isUsable(voucher)) return "available";
  return voucher.quota === 0 ? "used" : "expired";
}
