/*
 * Defines the demo sales and turns them into the input that the sale writers take. The orders hold
 * only what a guest chose and paid, while names and usual prices come from the demo menu. A caller
 * first has `seedCanon` calculate the bill, then passes the order and that bill to
 * `seedSaleInput`. Both steps only calculate; nothing is stored here.
 */
import { AUD_TEST_BRANCH_ID } from "../../base/seedIds";
import { readGuests, toSaleFields } from "../../shop/sales/guestsAndCharges";
import type { SaleInput } from "../../shop/sales/saleInput";
import { isMarketplaceMode } from "../../shop/sales/saleNames";
import { chargesOf, type TotalsResult, totals } from "../../shop/sales/totals";
import { DEMO_MENU } from "./demoCatalogue";

/** A demo sale. */
export type SeedOrder = {
  /**
   * Identifies the sale on the device: an order whose number is already stored isn't written
   * again. So it must be unique.
   */
  salesNum: string;
  method: "cash" | "qris";
  mode: "DINE IN" | "TAKE AWAY" | "GOFOOD";
  tableId?: string;
  memberId?: string;
  customer?: string;
  /** The cash that the guest has given. */
  cash?: number;
  voucherCode?: string;
  /** "ongkir": the voucher reduces the delivery fee. Else it reduces the bill. */
  voucherKind?: "ongkir";
  voucherAmount?: number;
  voucherMinSpend?: number;
  /**
   * The delivery fee before a voucher reduces it.
   */
  ongkir?: number;
  /**
   * If omitted, the sale is written for the demo branch.
   */
  branchId?: string;
  taxRate?: number;
  items: { id: string; name: string; basePrice: number; qty: number }[];
};

/**
 * `removeDemoData` deletes sales by these numbers, and "SEED-001" is also named in
 * `moveFirstSaleToYesterday`. Keep them in step.
 */
export const DEMO_ORDERS: readonly SeedOrder[] = [
  {
    salesNum: "SEED-001",
    method: "cash",
    mode: "DINE IN",
    tableId: "A1",
    memberId: "M001",
    customer: "Dewi",
    cash: 40_000,
    items: [dish("m-nasi-goreng", 2), dish("m-es-teh-manis", 1)],
  },
  {
    salesNum: "SEED-002",
    method: "qris",
    mode: "TAKE AWAY",
    customer: "Rizky",
    voucherCode: "HEMAT10K",
    voucherAmount: 10_000,
    items: [dish("m-ayam-bakar", 1), dish("m-kopi-tubruk", 1)],
  },
  {
    salesNum: "SEED-003",
    method: "qris",
    mode: "TAKE AWAY",
    customer: "Maya",
    voucherCode: "HEMAT10",
    voucherAmount: 10_000,
    voucherMinSpend: 50_000,
    items: [dish("m-ayam-bakar", 2), dish("m-nasi-goreng", 1)],
  },
  {
    salesNum: "SEED-004",
    method: "cash",
    mode: "GOFOOD",
    customer: "Sari",
    cash: 25_000,
    voucherCode: "ONGKIR10",
    voucherKind: "ongkir",
    voucherAmount: 10_000,
    ongkir: 8_000,
    items: [dish("m-kopi-tubruk", 2), dish("m-es-teh-manis", 1)],
  },
];

/**
 * Has its own small prices instead of those of the menu: 1 × 25 + 2 × 5 gives a gross amount of
 * 35.
 */
export const AUD_ORDER: SeedOrder = {
  salesNum: "SEED-AUD-001",
  method: "cash",
  mode: "TAKE AWAY",
  customer: "Olivia",
  cash: 50,
  branchId: AUD_TEST_BRANCH_ID,
  taxRate: 10,
  items: [dish("m-ayam-bakar", 1, 25), dish("m-kopi-tubruk", 2, 5)],
};

function dish(id: string, qty: number, price?: number): SeedOrder["items"][number] {
  const item = DEMO_MENU.find((each) => each.id === id);
  // A given price wins, even 0. An id that isn't on the menu doesn't fail: it serves as the name,
  // and the price is 0 unless one is given.
  return { id, name: item?.menuName ?? id, basePrice: price ?? item?.price ?? 0, qty };
}

/** Calculates the totals of a demo sale. */
export function seedCanon(order: SeedOrder): TotalsResult {
  const { voucherCode, voucherKind, voucherAmount, voucherMinSpend } = order;
  // For SEED-004, the gross amount is 2 × 8,000 + 5,000 = 21,000. The voucher applies to the
  // delivery fee there, because its kind is set; without a kind it stays undefined. Only the AUD
  // branch passes a rounding step of its own, 1.
  return totals({
    gross: order.items.reduce((sum, { basePrice, qty }) => sum + basePrice * qty, 0),
    voucher: voucherCode
      ? {
          code: voucherCode,
          kind: voucherKind && "Ongkir",
          amount: voucherAmount,
          minSpend: voucherMinSpend,
        }
      : null,
    ongkir: order.ongkir,
    qelOrder: isMarketplaceMode(order.mode),
    taxRate: order.taxRate,
    roundStep: order.branchId === AUD_TEST_BRANCH_ID ? 1 : undefined,
  });
}

/** Returns a demo sale in the form in which a payment screen saves one. */
export function seedSaleInput(order: SeedOrder, bill: TotalsResult): SaleInput {
  // The bill must come from the same order. Change is what the cash exceeds the total by: 40,000 -
  // 36,800 = 3,200 for SEED-001. Without cash, the total stands in for it, so the change is 0.
  const { method, salesNum, mode, cash, tableId, memberId, customer, voucherCode } = order;
  return {
    method,
    salesNum,
    grandTotal: bill.total,
    subtotal: bill.subtotalGross,
    discountTotal: bill.voucherAmt,
    ...toSaleFields({
      guests: readGuests({ memberId, customer }),
      charges: chargesOf(bill),
      delivery: { ongkir: bill.ongkirNet, ongkirCut: bill.ongkirCut },
    }),
    ...(cash !== undefined && { cash }),
    change: Math.max(0, (cash ?? bill.total) - bill.total),
    mode,
    ...(tableId && { tableId }),
    items: order.items,
    payments: [{ method, amount: bill.total }],
    ...(voucherCode && { voucherCode }),
  };
}
