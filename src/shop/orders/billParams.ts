/** Turns the open bill into parameters for the screens that the cashier opens for it. */

import { tr } from "../../base/i18n/lookup";
import { readName } from "../../base/reading";
import { withoutEmptyFields } from "../../base/withoutEmptyFields";
import { chargesOf } from "../sales/totals";
import type { Bill } from "./bill";
import type { BillTotals } from "./billTotals";
import { activeLines } from "./lines";
import { toOrderFields } from "./order";
import type {
  CartDetailParams,
  NewOrder,
  PayParams,
  ReceiptParams,
  SplitBillParams,
} from "./params";

/** The sales mode and the table as one text: "DINE IN · Table A3". */
export function formatModeAndTable({ mode, table }: Pick<Bill, "mode" | "table">): string {
  return table ? `${mode} · ${tr("table")} ${table}` : mode;
}

export function billTitle(bill: Pick<Bill, "mode" | "table">, customer: string): string {
  return `${formatModeAndTable(bill)} · ${readName(customer) || tr("guestFallback")}`;
}

export function toCartDetail(bill: Bill, { total, packaging }: BillTotals): CartDetailParams {
  const { lines: items, table, ongkir } = bill;
  return {
    ...toOrderFields(bill),
    items,
    total,
    table,
    ongkir,
    ...withoutEmptyFields({ packaging }),
  };
}

/**
 * The parameters for the payment screen and the bill's preview: the bill with its total and
 * charges, but without voided dishes.
 */
export function toBillParams(bill: Bill, totals: BillTotals) {
  const { discountTotal, voucherAmt, ongkirCut, total } = totals;
  return {
    ...toOrderFields(bill),
    items: activeLines(bill.lines),
    total,
    discount: discountTotal + voucherAmt,
    ...withoutEmptyFields({ ...chargesOf(totals), ongkirCut }),
  } satisfies PayParams;
}

export function toUnpaidReceipt(bill: Bill, totals: BillTotals): ReceiptParams {
  const { voucher, salesNum, ...receipt } = toBillParams(bill, totals);
  return { ...receipt, ...(voucher && { voucherCode: voucher.code }), unpaid: true };
}

/**
 * The parameters for the screen that splits the bill between guests. The total and most charges are
 * missing, because that screen calculates them itself.
 */
export function toSplitBillParams(bill: Bill, totals: BillTotals): SplitBillParams {
  const { discountTotal, voucherAmt, ongkirCut, packaging } = totals;
  return {
    ...toOrderFields(bill),
    items: activeLines(bill.lines),
    discount: discountTotal + voucherAmt,
    packaging,
    ...withoutEmptyFields({ ongkirCut }),
  };
}

export function toNewOrder(bill: Bill): NewOrder {
  const { lines: items, mode } = bill;
  return { ...toOrderFields(bill), title: billTitle(bill, bill.guests.customer), mode, items };
}
