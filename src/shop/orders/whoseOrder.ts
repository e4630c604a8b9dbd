import { canonTableNo } from "../tables/floorPlan";
import { type Bill, emptyBill } from "./bill";

/**
 * An emptied order is still that of its guests: what they want instead takes the place of what was stored. Whose it is
 * shows with the next dish, since names, tables and modes are often chosen by mistake, and put right at once.
 */

/**
 * At a table its guests are known by the table, elsewhere by what they are called. Who had no name and gets one is the
 * same. `emptied`: the order as it was with its last dish.
 */
export function isForSameGuests({ table, mode, guests }: Bill, emptied: Bill): boolean {
  if (emptied.table) return canonTableNo(table) === canonTableNo(emptied.table);
  const { customer, memberId } = emptied.guests;
  const isSame = (former: string, now: string) => former === "" || former === now;
  return (
    mode === emptied.mode &&
    isSame(customer.trim(), guests.customer.trim()) &&
    isSame(memberId, guests.memberId)
  );
}

/** Whether somebody is named so in a line of guests, which may say how many they are. */
export const isNamed = (guests: string, name: string): boolean =>
  guests
    .split(" · ")
    .some((guest) => guest === name || guest.replace(/ \(\d+ [^()]+\)$/, "") === name);

/** An order of their own for the others, with what was said of them since. */
export function beginForOthers(bill: Bill, emptied: Bill): Bill {
  const { mode, table, guests, voucher, ongkir, lines } = bill;
  const none = emptyBill({ modes: [mode] });
  const former = emptied.guests;
  const { memberId, customerId } = guests.memberId === former.memberId ? none.guests : guests;
  return {
    ...none,
    table,
    guests: {
      customer: guests.customer === former.customer ? "" : guests.customer,
      memberId,
      customerId,
    },
    voucher: voucher?.code === emptied.voucher?.code ? null : voucher,
    ongkir: ongkir === emptied.ongkir ? none.ongkir : ongkir,
    lines,
  };
}
