import { tr } from "../../base/i18n/lookup";
import { readCount, readName, readText, readWhole } from "../../base/reading";
import { withoutEmptyFields } from "../../base/withoutEmptyFields";
import { parseCustomerId } from "../members/memberIdentity";
import { type GuestFields, type Guests, readGuests } from "../sales/guestsAndCharges";
import { readVoucherAndFees, type VoucherAndFees } from "../sales/partlyPaidOrder";
import { type AppliedVoucher, voucherExtras } from "../vouchers/appliedVoucher";
import type { CartLines } from "./lines";

/**
 * An order without its dishes. The cashier screen, saved bills and payments all use these fields. A
 * text that isn't known is empty.
 */
export type Order = VoucherAndFees & {
  mode: string;
  table: string;
  guests: Guests;
  /**
   * The sales number; empty if the order has none. It is drawn when the order is first saved or
   * paid. The saved bill has the same number.
   */
  salesNum: string;
};

export const NO_ORDER: Order = {
  mode: "",
  table: "",
  guests: readGuests({}),
  salesNum: "",
  ...readVoucherAndFees({}),
};

/** What the total of an order is calculated from. */
export type PricedOrder = VoucherAndFees & {
  lines: CartLines;
  mode: string;
  /** The packaging fee; 0 if there is none. If it is missing, that of the sales mode applies. */
  packaging?: number;
};

/** Reads a `PricedOrder` from a saved bill, or from the parameters of a screen. */
export function readPricedOrder({
  items: lines,
  mode = "",
  packaging,
  ...order
}: Partial<Omit<PricedOrder, "lines">> & { items: CartLines }): PricedOrder {
  return { ...readVoucherAndFees(order), lines, mode, packaging };
}

/**
 * The fields of an order as screens pass them to each other, and as saved bills store them. Empty
 * texts and zeros are usually left out.
 */
export type OrderFields = GuestFields &
  Partial<Omit<Order, "guests" | "voucher">> & { voucher?: AppliedVoucher };

export function toOrderFields(order: Order): OrderFields {
  const { mode, table, guests, salesNum, voucher, ongkir } = order;
  const fields: Omit<Order, "guests"> = { mode, table, salesNum, voucher, ongkir };
  return withoutEmptyFields({
    ...fields,
    ...guests,
    customer: readName(guests.customer),
    voucher: voucher && toPlainVoucher(voucher),
  }) as OrderFields;
}

/** The voucher without empty optional fields. */
function toPlainVoucher(voucher: AppliedVoucher): AppliedVoucher {
  const { code, amount, kind } = voucher;
  return { code, amount, ...(kind && { kind }), ...voucherExtras(voucher) };
}

/**
 * New values for some fields of an order (`withNewFields`). `tamu`: the number of guests. If it is
 * set, set `customer` too: otherwise the former name is removed.
 */
export type OrderFieldChanges = { [Name in keyof OrderFields]?: OrderFields[Name] | null } & {
  tamu?: number;
};

/**
 * Returns the order with the new values from `fields`. An empty value clears the table, the guests
 * or a typed fee. For all other fields, an empty value is ignored. Missing fields stay as they are.
 * But if `memberId` changes, the former member's `customerId` is removed.
 */
export function withNewFields(order: Order, fields: OrderFieldChanges): Order {
  const { mode, table, salesNum, voucher, ongkir } = fields;
  return {
    mode: mode || order.mode,
    table: table === undefined ? order.table : readText(table),
    guests: changeGuests(order.guests, fields),
    salesNum: readText(salesNum).trim() || order.salesNum,
    voucher: voucher || order.voucher,
    ongkir: ongkir === undefined ? order.ongkir : readCount(ongkir),
  };
}

/**
 * Changes the guests' name and member. If another member is set, the `customerId` of the former one
 * is removed.
 */
function changeGuests(guests: Guests, fields: OrderFieldChanges): Guests {
  const { customer, customerId, tamu } = fields;
  const memberId = fields.memberId === undefined ? guests.memberId : readText(fields.memberId);
  const formerCustomerId = memberId === guests.memberId ? guests.customerId : null;
  const hasNewName = customer !== undefined || tamu !== undefined;
  return {
    customer: hasNewName ? formatGuests(readName(customer), readWhole(tamu)) : guests.customer,
    memberId,
    customerId: customerId === undefined ? formerCustomerId : parseCustomerId(customerId),
  };
}

function formatGuests(name: string, guests: number): string {
  if (guests <= 0) return name;
  const count = `${guests} ${tr("guests")}`;
  return name ? `${name} (${count})` : count;
}
