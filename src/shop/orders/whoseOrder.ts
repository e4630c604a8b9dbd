/**
 * If the cashier removes all dishes of an order and then adds another dish, that dish can be for
 * the same guests or for the next ones. This file decides which. Usually, this is only decided once
 * the dish is added, because cashiers often choose a wrong table or name first and correct it.
 */

import { isSameTable } from "../tables/tableNumbers";
import type { Bill } from "./bill";
import { NO_ORDER } from "./order";

/**
 * Whether the bill is still for the same guests. If the order had a table, the table must be the
 * same. If it had none, the sales mode must be the same, and so must the guests' name and member if
 * they were known. `emptied`: the order before the cashier removed its last dish.
 */
export function isForSameGuests({ table, mode, guests }: Bill, emptied: Bill): boolean {
  if (emptied.table) return isSameTable(table, emptied.table);
  const { customer, memberId } = emptied.guests;
  const isSameOrUnknown = (former: string, now: string) => former === "" || former === now;
  return (
    mode === emptied.mode &&
    isSameOrUnknown(customer.trim(), guests.customer.trim()) &&
    isSameOrUnknown(memberId, guests.memberId)
  );
}

/**
 * Whether one of the names in `guests` is this one. `guests` can be "Ani (3 guests) · Budi": names
 * with or without the number of guests.
 */
export const hasGuestName = (guests: string, name: string): boolean =>
  guests
    .split(" · ")
    .some((guest) => guest === name || guest.replace(/ \(\d+ [^()]+\)$/, "") === name);

/**
 * Creates a new order for other guests. It gets the sales mode, and otherwise only what the cashier
 * has entered after removing the last dish of the former order. `emptied`: the former order, before
 * that dish was removed.
 */
export function beginOrderForNextGuests(bill: Bill, emptied: Bill): Bill {
  const { mode, table, guests, voucher, ongkir, lines } = bill;
  const former = emptied.guests;
  const { memberId, customerId } = guests.memberId === former.memberId ? NO_ORDER.guests : guests;
  return {
    mode,
    table,
    salesNum: "",
    guests: {
      customer: guests.customer === former.customer ? "" : guests.customer,
      memberId,
      customerId,
    },
    voucher: voucher?.code === emptied.voucher?.code ? null : voucher,
    ongkir: ongkir === emptied.ongkir ? 0 : ongkir,
    lines,
  };
}
