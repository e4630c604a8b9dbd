import type { TableOrder } from "../orders/tableOrders";
import { hasGuestName } from "../orders/whoseOrder";
import { isSameTable } from "../tables/tableNumbers";
import { loadSeatedMinutes } from "../tables/tableTimers";
import type { BookingRecord } from "./bookingRecord";
import { canHaveArrived, isForToday } from "./bookingTimes";

/** One booking. `bookings`: all known bookings, this one included. */
export type BookingAmongOthers = { booking: BookingRecord; bookings: readonly BookingRecord[] };

/**
 * Finds the orders of a booking's guests, by their name if possible. Otherwise takes the orders at
 * the booked table, if the guests there sat down around the booked time. Orders with the name of
 * another booking for that table are left out then. `ordersAtTable`: the orders at the booked
 * table. `isShared`: true if the merchant has no table with the booked number. Orders are then
 * found by name only.
 */
export async function findBookedOrders<T extends Pick<TableOrder, "guest">>(
  { booking, bookings }: BookingAmongOthers,
  {
    orders,
    ordersAtTable,
    isShared,
  }: { orders: readonly T[]; ordersAtTable: readonly T[]; isShared: boolean },
): Promise<readonly T[]> {
  const { id, name, table } = booking;
  const otherBookings = bookings.filter((each) => each.id !== id);
  const hasBookedName = ({ guest }: T) => hasGuestName(guest, name);
  if (ordersAtTable.some(hasBookedName)) return ordersAtTable.filter(hasBookedName);

  // The guests may sit at another table now, where another guest may have the same name. So only
  // orders that were begun from a booking count: their name has the number of guests after it, as
  // in "Ani (3 guests)".
  const moved = orders.filter((order) => hasBookedName(order) && order.guest.includes(`${name} (`));
  const isNameUnique = !otherBookings.some((each) => each.name === name && isForToday(each));
  if (isNameUnique && moved.length > 0) return moved;

  const seated = await loadSeatedMinutes();
  if (isShared || !canHaveArrived(booking, seated(table))) return [];
  const bookingsOfTable = otherBookings.filter((each) => isSameTable(each.table, table));
  return ordersAtTable.filter(
    ({ guest }) => !bookingsOfTable.some((each) => hasGuestName(guest, each.name)),
  );
}
