import { withoutEmptyFields } from "../../base/withoutEmptyFields";
import type { ReceiptParams } from "../orders/params";
import { defaultRoundStep, defaultTaxRate } from "../sales/billSettings";
import type { Charges } from "../sales/guestsAndCharges";
import { chargesOf, totals } from "../sales/totals";
import { type OnlineOrderRow, sumOfItems } from "./onlineOrder";

/**
 * The totals of an online order, in whole currency units. `ppnIncl` is the tax that the prices
 * include. All other amounts add up to `grand`.
 */
type OnlineTotals = Omit<Charges, "tax" | "feeQEL"> & {
  sub: number;
  fee: number;
  ongkir: number;
  ppnIncl: number;
  grand: number;
};

export function totalsOf(order: OnlineOrderRow): OnlineTotals {
  const { items, total, ongkir, serverId } = order;
  // The backend's total already includes all fees.
  const hasServerTotal = serverId !== undefined;
  const sums = totals({
    gross: hasServerTotal ? total : sumOfItems(items) || total,
    ongkir,
    qelOrder: !hasServerTotal,
    serviceEnabled: !hasServerTotal,
    taxRate: defaultTaxRate(),
    roundStep: hasServerTotal ? 1 : defaultRoundStep(),
  });
  const { tax: ppnIncl, feeQEL: fee, ...charges } = chargesOf(sums);
  return {
    ...charges,
    sub: sums.subtotal,
    fee,
    ongkir: sums.ongkirNet,
    ppnIncl,
    grand: sums.total,
  };
}

export function qelReceipt(order: OnlineOrderRow): ReceiptParams {
  const { code: no, customer, type, items } = order;
  const { grand: total, ongkir, fee: feeQEL, sub, ppnIncl, ...charges } = totalsOf(order);
  return {
    no,
    total,
    customer,
    ongkir,
    discount: 0,
    mode: type === "Diantar" ? "Delivery" : "QEL Order",
    items: items.map(({ price, ...item }) => ({ ...item, id: item.name, basePrice: price })),
    ...withoutEmptyFields({ ...charges, feeQEL }),
  };
}
