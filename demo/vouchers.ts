import { randomUUID } from "node:crypto";
import { roundHalfUp } from "../src/lib/rounding";

export type DemoVoucher = {
  code: string;
  /** How often it can still be used. */
  quota: number;
  branchId: string;
  /** Who hands it out. */
  issuer: "merchant" | "online" | "partner";
  label: string;
  /** The discount; with a percentage, the most that it comes to. */
  amount: number;
  percent?: number;
  /** What the bill has to reach. */
  minSpend: number;
};

/** A voucher that was used on an order. */
export type DemoRedemption = {
  id: string;
  code: string;
  orderClientId: string;
  idempotencyKey: string;
  isReleased: boolean;
};

type VoucherBook = { vouchers: DemoVoucher[]; redemptions: DemoRedemption[] };

export function createVouchers(): DemoVoucher[] {
  const kemang = { branchId: "B001", issuer: "merchant", minSpend: 0 } as const;
  return [
    {
      ...kemang,
      code: "NGOPI25",
      quota: 100,
      label: "Diskon 25%, maks. Rp20.000",
      percent: 25,
      amount: 20000,
      minSpend: 50000,
    },
    { ...kemang, code: "LEMBAYUNG", quota: 1, label: "Potongan Rp30.000", amount: 30000 },
    { ...kemang, code: "GRATISONGKIR", quota: 50, label: "Gratis ongkir", amount: 10000 },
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
      branchId: "B004",
      code: "ARVO5",
      quota: 40,
      label: "$5 off in the afternoon",
      amount: 5,
      minSpend: 20,
    },
  ];
}

/** However the code is typed. */
export function findVoucher({ vouchers }: VoucherBook, code: string): DemoVoucher | undefined {
  return vouchers.find((voucher) => voucher.code === code.trim().toUpperCase());
}

export function discountOn({ percent, amount }: DemoVoucher, subtotal: number): number {
  return Math.min(amount, percent ? roundHalfUp((subtotal * percent) / 100) : subtotal);
}

/** Uses a voucher up by one. The same sale, which may not have heard the answer, needs no second one. */
export function redeem({ redemptions }: VoucherBook, voucher: DemoVoucher, salesNum: string) {
  const isKnown = redemptions.some(
    (each) =>
      salesNum !== "" &&
      each.code === voucher.code &&
      each.orderClientId === salesNum &&
      !each.isReleased,
  );
  if (isKnown) return true;
  if (voucher.quota === 0) return false;
  voucher.quota -= 1;
  redemptions.push({
    id: `R${redemptions.length + 1}`,
    code: voucher.code,
    orderClientId: salesNum,
    idempotencyKey: randomUUID(),
    isReleased: false,
  });
  return true;
}

/** Takes back what was used last, if anything. */
export function giveBack({ redemptions }: VoucherBook, voucher: DemoVoucher): boolean {
  const redemption = redemptions.findLast(
    ({ code, isReleased }) => code === voucher.code && !isReleased,
  );
  if (!redemption) return false;
  redemption.isReleased = true;
  voucher.quota += 1;
  return true;
}
