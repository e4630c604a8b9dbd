import { tr } from "../../base/i18n/lookup";
import { whatCounts } from "../../base/whatCounts";
import { type AppliedVoucher, voucherExtras } from "../sales/appliedVoucher";
import type { Bill } from "./bill";
import type { BillTotals } from "./billTotals";
import { activeLines } from "./lines";
import type {
  BillCharges,
  CartDetailParams,
  NewOrder,
  PayParams,
  ReceiptParams,
  SplitBillParams,
} from "./params";

/** From the open bill to what the next screen is told. */

export function chargesOf(totals: BillTotals): BillCharges {
  const { service, taxIncl: tax, feeQEL, packaging, rounding } = totals;
  return whatCounts({ service, tax, feeQEL, packaging, rounding });
}

export function discountOf({ discountTotal, voucherAmt }: BillTotals): number {
  return discountTotal + voucherAmt;
}

/** A voucher without the fields that it needn't have. */
export function plainVoucher(voucher: AppliedVoucher | null): AppliedVoucher | undefined {
  if (!voucher) return undefined;
  const { code, amount, kind } = voucher;
  return { code, amount, ...(kind && { kind }), ...voucherExtras(voucher) };
}

/** "DINE IN · Table A3". */
export function modeLine({ mode, table }: Pick<Bill, "mode" | "table">): string {
  return table ? `${mode} · ${tr("table")} ${table}` : mode;
}

/** What a saved bill is called. */
export function billTitle(bill: Pick<Bill, "mode" | "table" | "customer">): string {
  return `${modeLine(bill)} · ${bill.customer.trim() || tr("guestFallback")}`;
}

const memberOf = ({ memberId, customerId }: Bill) =>
  whatCounts({ memberId, customerId: customerId ?? undefined });

export function toCartDetail(bill: Bill, { total, packaging }: BillTotals): CartDetailParams {
  const { lines: items, mode, table, ongkir, voucher, salesNum } = bill;
  return {
    items,
    total,
    mode,
    table,
    ongkir,
    customer: bill.customer.trim(),
    ...whatCounts({ packaging, voucher: voucher ?? undefined, salesNum }),
    ...memberOf(bill),
  };
}

export function toPay(bill: Bill, totals: BillTotals): PayParams {
  const { mode, table, ongkir, voucher, salesNum } = bill;
  return {
    items: activeLines(bill.lines),
    total: totals.total,
    mode,
    ongkir,
    customer: bill.customer.trim(),
    discount: discountOf(totals),
    ...whatCounts({ table, voucher: voucher ?? undefined, salesNum }),
    ...memberOf(bill),
    ...whatCounts({ ongkirCut: totals.ongkirCut }),
    ...chargesOf(totals),
  };
}

/** The bill with all that counts, for the screens behind the cart detail. */
export function toWholeBill(bill: Bill, totals: BillTotals) {
  const { mode, table, salesNum, ongkir } = bill;
  return {
    items: activeLines(bill.lines),
    total: totals.total,
    mode,
    discount: discountOf(totals),
    ...whatCounts({ table, customer: bill.customer.trim(), salesNum, ongkir }),
    ...memberOf(bill),
    ...whatCounts({ ongkirCut: totals.ongkirCut, voucher: plainVoucher(bill.voucher) }),
    ...chargesOf(totals),
  } satisfies PayParams;
}

export function toUnpaidReceipt(bill: Bill, totals: BillTotals): ReceiptParams {
  const { voucher, salesNum, ...receipt } = toWholeBill(bill, totals);
  return { ...receipt, ...(voucher && { voucherCode: voucher.code }), unpaid: true };
}

export function toSplitBill(bill: Bill, totals: BillTotals): SplitBillParams {
  const { total, service, tax, feeQEL, rounding, ...split } = toWholeBill(bill, totals);
  return { ...split, packaging: totals.packaging };
}

export function toNewOrder(bill: Bill): NewOrder {
  const { lines: items, mode, table, ongkir, salesNum, voucher } = bill;
  const customer = bill.customer.trim();
  return {
    title: billTitle(bill),
    mode,
    items,
    ongkir,
    ...whatCounts({ table, salesNum, voucher: plainVoucher(voucher), customer }),
    ...memberOf(bill),
  };
}
