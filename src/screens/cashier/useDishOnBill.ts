import { useSyncExternalStore } from "react";
import type { CatalogueItem } from "../../shop/menu/loadCatalogue";
import { withLines } from "../../shop/orders/bill";
import type { OpenBillStore } from "../../shop/orders/createOpenBillStore";
import { addMenuItem, countDish, findDish, lineKeyOfDish } from "../../shop/orders/lines";
import type { CartLine } from "../../shop/sales/cartLine";
import { useOpenBillPart } from "../order/useOpenBillPart";

export type DishProps = {
  open: OpenBillStore;
  item: CatalogueItem;
  /** Whether the merchant also sells dishes that are marked as sold out. */
  sellsSoldOut: boolean;
  onEdit: (key: string) => void;
  onRestore: (key: string) => void;
};

type DishOnBill = {
  /**
   * The dish's first line on the open bill that isn't voided, or else a voided one. undefined if
   * the dish isn't on the bill.
   */
  line: CartLine | undefined;
  lineKey: string;
  /** How many of this dish are charged. Voided ones don't count. */
  count: number;
  /** Whether this dish's line was the last one to change. */
  isChanged: boolean;
  /** Whether the dish is sold out and can't be added. */
  isClosed: boolean;
  add: () => void;
};

/**
 * Returns how a dish of the menu appears on the open bill. A change of the bill renders the
 * component again only if one of these values changes.
 */
export function useDishOnBill({ open, item, sellsSoldOut }: DishProps): DishOnBill {
  const line = useOpenBillPart(open, ({ lines }) => findDish(lines, item.id));
  const count = useOpenBillPart(open, ({ lines }) => countDish(lines, item.id));
  const lineKey = useOpenBillPart(open, ({ lines }) => lineKeyOfDish(lines, item.id));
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
