import type { KitchenItem, KitchenTicket } from "./ticket";

/** Voided dishes of a ticket. */
export type VoidedDishes = Pick<KitchenTicket, "no"> & {
  dishes: readonly KitchenItem[];
  /** Whether the ticket was already served, so that no cook is busy with it. */
  isServed: boolean;
};

type Tickets = readonly KitchenTicket[];

/**
 * Finds the dishes that were voided between two states of the kitchen's tickets. If another ticket
 * has got the same dish since, the dish counts as moved, even if table A has cancelled a coffee and
 * table B has ordered one more. Only the first order of new guests isn't taken for a move.
 */
export function findVoidedDishes(before: Tickets, after: Tickets): VoidedDishes[] {
  const former = new Map(before.map((ticket) => [ticket.id, ticket]));
  const changed = after.filter((ticket) => former.get(ticket.id)?.items !== ticket.items);
  const moved = new Map<string, number>();
  for (const { id, items } of changed) {
    const formerItems = former.get(id)?.items;
    const joined = formerItems ? items : items.filter(({ hasJoined }) => hasJoined);
    for (const { name, qty } of countMissing(joined, formerItems ?? [])) {
      moved.set(name, (moved.get(name) ?? 0) + qty);
    }
  }
  return changed.flatMap(({ id, no, items, status }) => {
    const dishes = countMissing(former.get(id)?.items ?? [], items).flatMap((dish) => {
      const movedQty = Math.min(dish.qty, moved.get(dish.name) ?? 0);
      moved.set(dish.name, (moved.get(dish.name) ?? 0) - movedQty);
      return movedQty < dish.qty ? [{ ...dish, qty: dish.qty - movedQty }] : [];
    });
    return dishes.length > 0 ? [{ no, dishes, isServed: status === "Selesai" }] : [];
  });
}

/**
 * Counts the pieces of each dish that are in `items` but not in `others`. A dish may have several
 * lines.
 */
function countMissing(items: readonly KitchenItem[], others: readonly KitchenItem[]) {
  const counts = new Map<string, number>();
  for (const { name, qty } of items) counts.set(name, (counts.get(name) ?? 0) + qty);
  for (const { name, qty } of others) counts.set(name, (counts.get(name) ?? 0) - qty);
  return [...counts].flatMap(([name, qty]) => (qty > 0 ? [{ name, qty }] : []));
}

/**
 * Adds voided dishes to the list, newest first. Dishes with the same ticket number are combined
 * into one entry.
 */
export function addVoid<Void extends VoidedDishes>(
  voids: readonly Void[],
  newVoid: Void,
): readonly Void[] {
  const same = voids.find(({ no }) => no === newVoid.no);
  const dishes = countMissing([...(same?.dishes ?? []), ...newVoid.dishes], []);
  return [{ ...newVoid, dishes }, ...voids.filter((each) => each !== same)];
}
