import { tr } from "../../base/i18n/lookup";
import { readCount, readName, readText, readWhole } from "../../base/reading";
import { whatCounts } from "../../base/whatCounts";
import { parseCustomerId } from "../members/memberIdentity";
import { type GuestFields, type Guests, readGuests } from "../sales/billRecords";
import { type AppliedVoucher, voucherExtras } from "../vouchers/appliedVoucher";

/**
 * An order without its dishes, as the cashier takes it, a saved bill keeps it, and the payment gets it. What isn't
 * known is an empty text.
 */
export type Order = {
  mode: string;
  table: string;
  guests: Guests;
  /** Once one was drawn. The saved bill has it too. */
  salesNum: string;
  voucher: AppliedVoucher | null;
  /** The delivery fee before its voucher. */
  ongkir: number;
};

export const NO_ORDER: Order = {
  mode: "",
  table: "",
  guests: readGuests({}),
  salesNum: "",
  voucher: null,
  ongkir: 0,
};

/** The same one by one, as screens hand it to each other and saved bills store it. What doesn't count is left out. */
export type OrderFields = GuestFields &
  Partial<Omit<Order, "guests" | "voucher">> & { voucher?: AppliedVoucher };

export function toOrderFields(order: Order): OrderFields {
  const { mode, table, guests, salesNum, voucher, ongkir } = order;
  const fields: Omit<Order, "guests"> = { mode, table, salesNum, voucher, ongkir };
  return whatCounts({
    ...fields,
    ...guests,
    customer: readName(guests.customer),
    voucher: voucher && plainVoucher(voucher),
  }) as OrderFields;
}

/** A voucher without the fields that it needn't have. */
function plainVoucher(voucher: AppliedVoucher): AppliedVoucher {
  const { code, amount, kind } = voucher;
  return { code, amount, ...(kind && { kind }), ...voucherExtras(voucher) };
}

/** A field that is there counts, also when empty. `tamu`: how many guests there are. */
export type TakenFields = { [Name in keyof OrderFields]?: OrderFields[Name] | null } & {
  tamu?: number;
};

/** Takes over what is handed over. Fields that are absent change nothing. */
export function takeFields(order: Order, fields: TakenFields): Order {
  const { mode, table, salesNum, voucher, ongkir } = fields;
  return {
    mode: mode || order.mode,
    table: table === undefined ? order.table : readText(table),
    guests: takeGuests(order.guests, fields),
    salesNum: readText(salesNum).trim() || order.salesNum,
    voucher: voucher || order.voucher,
    ongkir: ongkir === undefined ? order.ongkir : readCount(ongkir),
  };
}

/** The member's number goes with the member. */
function takeGuests(guests: Guests, fields: TakenFields): Guests {
  const { customer, customerId, tamu } = fields;
  const memberId = fields.memberId === undefined ? guests.memberId : readText(fields.memberId);
  const known = memberId === guests.memberId ? guests.customerId : null;
  const isNamed = customer !== undefined || tamu !== undefined;
  return {
    customer: isNamed ? guestText(readName(customer), readWhole(tamu)) : guests.customer,
    memberId,
    customerId: customerId === undefined ? known : parseCustomerId(customerId),
  };
}

function guestText(name: string, guests: number): string {
  if (guests <= 0) return name;
  const count = `${guests} ${tr("guests")}`;
  return name ? `${name} (${count})` : count;
}
