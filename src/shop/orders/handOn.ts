import { tr } from "../../base/i18n/lookup";
import { whatCounts } from "../../base/whatCounts";
import { type BillRecords, toFields } from "../sales/billRecords";
import { chargesOf } from "../sales/totals";
import { type AppliedVoucher, voucherExtras } from "../vouchers/appliedVoucher";
import type { Bill } from "./bill";
import type { BillTotals } from "./billTotals";
import { activeLines } from "./lines";
import type {
  CartDetailParams,
  NewOrder,
  PayParams,
  ReceiptParams,
  SplitBillParams,
} from "./params";

/** From the open bill to what the next screen is told. */

/** What goes along with the bill, whoever gets it. */
function recordsOf(bill: Bill, totals: BillTotals): BillRecords {
  return {
    guests: guestsOf(bill),
    charges: chargesOf(totals),
    delivery: { ongkir: bill.ongkir, ongkirCut: totals.ongkirCut },
  };
}

const guestsOf = ({ guests }: Bill) => ({ ...guests, customer: guests.customer.trim() });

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
export function billTitle(bill: Pick<Bill, "mode" | "table">, customer: string): string {
  return `${modeLine(bill)} · ${customer.trim() || tr("guestFallback")}`;
}

export function toCartDetail(bill: Bill, { total, packaging }: BillTotals): CartDetailParams {
  const { lines: items, mode, table, ongkir, voucher, salesNum } = bill;
  return {
    items,
    total,
    mode,
    table,
    ongkir,
    ...whatCounts({ packaging, voucher: voucher ?? undefined, salesNum }),
    ...toFields({ guests: guestsOf(bill) }),
  };
}

/** The bill with all that counts, for its payment and the screens behind the cart detail. */
export function toWholeBill(bill: Bill, totals: BillTotals) {
  return {
    ...dishesOf(bill, totals),
    total: totals.total,
    ...toFields(recordsOf(bill, totals)),
  } satisfies PayParams;
}

function dishesOf(bill: Bill, { discountTotal, voucherAmt }: BillTotals) {
  const { mode, table, salesNum } = bill;
  return {
    items: activeLines(bill.lines),
    mode,
    discount: discountTotal + voucherAmt,
    ...whatCounts({ table, salesNum, voucher: plainVoucher(bill.voucher) }),
  };
}

export function toUnpaidReceipt(bill: Bill, totals: BillTotals): ReceiptParams {
  const { voucher, salesNum, ...receipt } = toWholeBill(bill, totals);
  return { ...receipt, ...(voucher && { voucherCode: voucher.code }), unpaid: true };
}

/** Its parts are charged anew. */
export function toSplitBill(bill: Bill, totals: BillTotals): SplitBillParams {
  const { guests, delivery } = recordsOf(bill, totals);
  const { packaging } = totals;
  return { ...dishesOf(bill, totals), ...toFields({ guests, delivery }), packaging };
}

export function toNewOrder(bill: Bill): NewOrder {
  const { lines: items, mode, table, ongkir, salesNum, voucher } = bill;
  return {
    title: billTitle(bill, bill.guests.customer),
    mode,
    items,
    ongkir,
    ...whatCounts({ table, salesNum, voucher: plainVoucher(voucher) }),
    ...toFields({ guests: guestsOf(bill) }),
  };
}
