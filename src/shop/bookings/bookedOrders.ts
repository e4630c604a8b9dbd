import type { TableOrder } from "../orders/tableOrders";
import { isNamed } from "../orders/whoseOrder";
import { readSeated } from "../tables/tableTimers";
import type { BookingRecord } from "./bookingRecord";
import { isToday, mayHaveCome } from "./bookingTimes";

/** Guests who have booked, and all that are known to have. */
export type Booked = { booking: BookingRecord; bookings: readonly BookingRecord[] };

/**
 * What guests who have booked have to pay. They are known by their name, wherever they sit by now, and else by their table:
 * what stands there is theirs, unless it names others who have booked it, or was begun before they can have come.
 * `there`: which of the orders stand at their table. `isShared`: the merchant has no such table, so all who book are at it.
 */
export async function findBookedOrders<T extends Pick<TableOrder, "guest">>(
  { booking, bookings }: Booked,
  { orders, there, isShared }: { orders: readonly T[]; there: readonly T[]; isShared: boolean },
): Promise<readonly T[]> {
  const { id, name, table } = booking;
  const others = bookings.filter((each) => each.id !== id);
  const isTheirs = ({ guest }: T) => isNamed(guest, name);
  if (there.some(isTheirs)) return there.filter(isTheirs);

  // Elsewhere others may be called the same. Only a booking says how many they are.
  const moved = orders.filter((order) => isTheirs(order) && order.guest.includes(`${name} (`));
  const isOnlyOne = !others.some((each) => each.name === name && isToday(each));
  if (isOnlyOne && moved.length > 0) return moved;

  const seated = await readSeated();
  if (isShared || !mayHaveCome(booking, seated(table))) return [];
  const atTable = others.filter((each) => each.table === table);
  return there.filter(({ guest }) => !atTable.some((each) => isNamed(guest, each.name)));
}
