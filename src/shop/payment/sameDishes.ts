import type { CartLines } from "../orders/lines";
import { lineSubtotal } from "../sales/cartLine";

/**
 * Whether all dishes of a bill (`lines`) are on its stored sale (`sold`), no matter how they are
 * divided into lines. Comparing totals isn't enough, because other dishes may cost the same. The
 * bill may lack sold dishes: these must still be paid, because nobody has voided them. If it has
 * all sold pieces of a dish, their price must be the same too.
 */
export function hasOnlySoldDishes(sold: CartLines, lines: CartLines): boolean {
  const dishes = countDishes(sold);
  return [...countDishes(lines)].every(([dish, { qty, amount }]) => {
    const soldDish = dishes.get(dish);
    return (
      soldDish !== undefined &&
      (soldDish.qty > qty || (soldDish.qty === qty && soldDish.amount === amount))
    );
  });
}

export const hasSameDishes = (sold: CartLines, lines: CartLines) =>
  hasOnlySoldDishes(sold, lines) && hasOnlySoldDishes(lines, sold);

function countDishes(lines: CartLines) {
  const dishes = new Map<string, { qty: number; amount: number }>();
  for (const line of lines) {
    const extras = (line.modifiers ?? []).map(({ name }) => name).sort();
    const dish = JSON.stringify([line.id, extras]);
    const { qty, amount } = dishes.get(dish) ?? { qty: 0, amount: 0 };
    dishes.set(dish, { qty: qty + line.qty, amount: amount + lineSubtotal(line) });
  }
  return dishes;
}
