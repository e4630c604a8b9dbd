import { randomUUID } from "node:crypto";
import { roundHalfUp } from "../src/base/rounding";

export type DemoVoucher = {
  code: string;
  /** How often it can still be used. */
  quota: number;
  branchId: string;
  issuer: "merchant" | "online" | "partner";
  label: string;
  /** The discount. For a voucher with `percent`, the highest possible one. */
  amount: number;
  percent?: number;
  minSpend: number;
  /** Any guest can use it, because it is a promotion. */
  isPublic?: true;
  /** The discount is taken off the delivery fee. */
  isForDelivery?: true;
  /** A till has reserved it for the sale that it is making. */
  isLocked?: boolean;
  /** ISO time, as is `validTo`. */
  validFrom: string;
  validTo: string;
};

/** One use of a voucher for an order. */
export type DemoRedemption = {
  id: string;
  code: string;
  orderClientId: string;
  idempotencyKey: string;
  isReleased: boolean;
};

type VoucherBook = { vouchers: DemoVoucher[]; redemptions: DemoRedemption[] };

export function createVouchers(): DemoVoucher[] {
  const term = { validFrom: daysFromNow(-30), validTo: daysFromNow(60) };
  const expired = { validFrom: daysFromNow(-90), validTo: daysFromNow(-20) };
  const kemang = { ...term, branchId: "B001", issuer: "merchant", minSpend: 0 } as const;
  const fremantle = { ...kemang, branchId: "B004" } as const;
  return [
    {
      ...kemang,
      code: "NGOPI25",
      isPublic: true,
      quota: 100,
      label: "Diskon 25%, maks. Rp20.000",
      percent: 25,
      amount: 20000,
      minSpend: 50000,
    },
    { ...kemang, code: "LEMBAYUNG", quota: 1, label: "Potongan Rp30.000", amount: 30000 },
    {
      ...kemang,
      code: "GRATISONGKIR",
      isPublic: true,
      isForDelivery: true,
      quota: 50,
      label: "Gratis ongkir",
      amount: 10000,
    },
    {
      ...kemang,
      issuer: "online",
      code: "VON-7K2M",
      quota: 1,
      label: "Voucher online Rp15.000",
      amount: 15000,
      minSpend: 50000,
    },
    {
      ...kemang,
      issuer: "partner",
      code: "MITRA-3F8Q",
      quota: 1,
      label: "Voucher mitra Rp20.000",
      amount: 20000,
    },
    {
      ...kemang,
      code: "MAKANBERDUA",
      isPublic: true,
      quota: 200,
      label: "Potongan Rp25.000 untuk berdua",
      amount: 25000,
      minSpend: 150000,
    },
    {
      ...kemang,
      ...expired,
      code: "LEBARAN",
      isPublic: true,
      quota: 80,
      label: "Diskon Lebaran 15%",
      percent: 15,
      amount: 50000,
      minSpend: 100000,
    },
    { ...kemang, code: "ULTAH50", quota: 1, label: "Hadiah ulang tahun", amount: 50000 },
    { ...kemang, code: "TEMAN15", quota: 20, label: "Ajak teman", amount: 15000 },
    { ...kemang, code: "MAAF20", quota: 0, label: "Permintaan maaf", amount: 20000 },
    { ...kemang, ...expired, code: "BUKA10", quota: 35, label: "Pembukaan cabang", amount: 10000 },
    {
      ...fremantle,
      code: "ARVO5",
      isPublic: true,
      quota: 40,
      label: "$5 off in the afternoon",
      amount: 5,
      minSpend: 20,
    },
    {
      ...fremantle,
      code: "EARLYBIRD",
      isPublic: true,
      quota: 300,
      label: "10% off before 8 am",
      percent: 10,
      amount: 6,
    },
    { ...fremantle, code: "GIFT25", quota: 1, label: "Gift card", amount: 25 },
    { ...fremantle, code: "MATES4", quota: 15, label: "Coffee for a friend", amount: 4 },
    { ...fremantle, ...expired, code: "OPENING10", quota: 12, label: "Opening week", amount: 10 },
  ];
}

const daysFromNow = (days: number) => new Date(Date.now() + days * 86_400_000).toISOString();

/** Whether the voucher isn't used up, and today is within its dates. It may still be locked. */
export function isUsable({ quota, validFrom, validTo }: DemoVoucher): boolean {
  const now = new Date().toISOString();
  return quota > 0 && validFrom <= now && now <= validTo;
}

/** Finds a voucher by its code. Upper and lower case don't matter. */
export function findVoucher({ vouchers }: VoucherBook, code: string): DemoVoucher | undefined {
  return vouchers.find((voucher) => voucher.code === code.trim().toUpperCase());
}

export function discountOn({ percent, amount }: DemoVoucher, subtotal: number): number {
  return Math.min(amount, percent ? roundHalfUp((subtotal * percent) / 100) : subtotal);
}

/**
 * Uses a voucher once. If it was already redeemed for this sale, or before the sale had an id,
 * returns that redemption instead of using the voucher a second time. Returns undefined if the
 * voucher is used up, or if today isn't within its dates.
 */
export function redeemVoucher(
  { redemptions }: VoucherBook,
  voucher: DemoVoucher,
  orderClientId: string,
  idempotencyKey?: string,
): DemoRedemption | undefined {
  const findRedemption = (sale: string) =>
    redemptions.find(
      (each) => each.code === voucher.code && each.orderClientId === sale && !each.isReleased,
    );
  const earlierRedemption = orderClientId && (findRedemption(orderClientId) ?? findRedemption(""));
  if (earlierRedemption) {
    earlierRedemption.orderClientId = orderClientId;
    earlierRedemption.idempotencyKey = idempotencyKey ?? earlierRedemption.idempotencyKey;
    return earlierRedemption;
  }
  if (!isUsable(voucher)) return undefined;
  voucher.quota -= 1;
  voucher.isLocked = false;
  const redemption = {
    id: `R${redemptions.length + 1}`,
    code: voucher.code,
    orderClientId,
    idempotencyKey: idempotencyKey ?? randomUUID(),
    isReleased: false,
  };
  redemptions.push(redemption);
  return redemption;
}

/**
 * Undoes the voucher's last use, or its last use for the sale `orderClientId`. Returns false if
 * there is none.
 */
export function undoRedemption(
  { redemptions }: VoucherBook,
  voucher: DemoVoucher,
  orderClientId?: string,
): boolean {
  const redemption = redemptions.findLast(
    (each) =>
      each.code === voucher.code &&
      !each.isReleased &&
      (orderClientId === undefined || each.orderClientId === orderClientId),
  );
  if (!redemption) return false;
  redemption.isReleased = true;
  voucher.quota += 1;
  return true;
}
