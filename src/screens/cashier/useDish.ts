import { useSyncExternalStore } from "react";
import type { CatalogueItem } from "../../shop/menu/loadCatalogue";
import { withLines } from "../../shop/orders/bill";
import type { OpenBill } from "../../shop/orders/createOpenBill";
import { addMenuItem, countDish, findDish, keyOfDish } from "../../shop/orders/lines";
import type { CartLine } from "../../shop/sales/cartLine";
import { useBill } from "../order/useBill";

export type DishProps = {
  open: OpenBill;
  item: CatalogueItem;
  /** The merchant sells what is sold out, too. */
  sellsSoldOut: boolean;
  onEdit: (key: string) => void;
  onRestore: (key: string) => void;
};

type Dish = {
  /** Its line in the cart. */
  line: CartLine | undefined;
  lineKey: string;
  /** Pieces that are charged. */
  count: number;
  /** It was the last thing that changed. */
  isChanged: boolean;
  isClosed: boolean;
  add: () => void;
};

/** A dish as it stands in the cart. Its card is drawn again only when this changes. */
export function useDish({ open, item, sellsSoldOut }: DishProps): Dish {
  const line = useBill(open, ({ lines }) => findDish(lines, item.id));
  const count = useBill(open, ({ lines }) => countDish(lines, item.id));
  const lineKey = useBill(open, ({ lines }) => keyOfDish(lines, item.id));
  const isChanged = useSyncExternalStore(open.subscribe, () => open.getChangedLine() === lineKey);
  return {
    line,
    lineKey,
    count,
    isChanged: isChanged && line !== undefined,
    isClosed: item.soldOut && !sellsSoldOut,
    add: () => open.change((bill) => withLines(bill, addMenuItem(bill.lines, item))),
  };
}
