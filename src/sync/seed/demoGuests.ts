/** Demo members, vouchers and promotions, as they are stored in the tables. */

import { ADMIN_ID, DEMO_BRANCH_ID } from "../../base/seedIds";
import { insertMissingRows } from "./insertMissingRows";

export const DEMO_MEMBERS = [
  { id: "M001", memberName: "Dewi Anggraini", phone: "081200000101", depositBalance: 150_000 },
  { id: "M002", memberName: "Hendra Gunawan", phone: "081200000102", depositBalance: 500_000 },
];

export const DEMO_VOUCHERS = [
  {
    id: "V001",
    voucherCode: "HEMAT10K",
    voucherName: "Potongan Rp10.000",
    amount: 10_000,
    quota: 50,
  },
  {
    id: "V002",
    voucherCode: "GRATISONGKIR",
    voucherName: "Gratis ongkir s.d. Rp10.000",
    amount: 10_000,
    quota: 100,
  },
];

export const DEMO_PROMOTIONS = [
  {
    id: "prm-hemat10",
    promoCode: "HEMAT10",
    promoName: "Promo Hemat Rp10.000",
    promoType: "nominal",
    value: 10_000,
    maxAmount: 10_000,
    minSpend: 50_000,
  },
  {
    id: "prm-ongkir10",
    promoCode: "ONGKIR10",
    promoName: "Gratis ongkir Rp10.000",
    promoType: "ongkir",
    value: 10_000,
    maxAmount: 10_000,
    minSpend: 0,
  },
];

const VALID_PERIOD = { validFrom: "2026-01-01 00:00:00", validTo: "2027-12-31 23:59:59" };

/**
 * The id of the top-up that explains a demo member's first balance. `topUpLogIdOf`: that of its
 * entry in the transaction log.
 */
export const topUpIdOf = (memberId: string) => `seed-dep-${memberId}`;
export const topUpLogIdOf = (memberId: string) => `seed-mtl-${memberId}`;

export async function seedDemoMembersAndVouchers(now: string): Promise<void> {
  const topUps = DEMO_MEMBERS.map(({ id, depositBalance }) => ({
    memberId: id,
    trxType: "TOPUP",
    amount: depositBalance,
    balanceAfter: depositBalance,
    userId: ADMIN_ID,
    trxDate: now,
    syncDate: now,
  }));
  await insertMissingRows([
    // A mark that demo data are being written, so that they must be removed later. It becomes "1"
    // once they are complete.
    {
      table: "ms_setting",
      key: ["key1", "key2"],
      rows: [{ key1: "seed", key2: "local", value1: "0" }],
    },
    { table: "ms_member", rows: DEMO_MEMBERS.map((member) => ({ ...member, syncDate: now })) },
    {
      table: "tr_memberdeposit",
      rows: topUps.map((topUp) => ({
        id: topUpIdOf(topUp.memberId),
        branchId: DEMO_BRANCH_ID,
        ...topUp,
      })),
    },
    {
      table: "tr_membertransactionlog",
      rows: topUps.map((topUp) => ({ id: topUpLogIdOf(topUp.memberId), ...topUp })),
    },
    {
      table: "ms_voucher",
      rows: DEMO_VOUCHERS.map((voucher) => ({
        ...voucher,
        ...VALID_PERIOD,
        status: "available",
        syncDate: now,
      })),
    },
    {
      table: "ms_promotion",
      rows: DEMO_PROMOTIONS.map((promotion) => ({
        ...promotion,
        ...VALID_PERIOD,
        flagActive: 1,
        syncDate: now,
      })),
    },
  ]);
}
