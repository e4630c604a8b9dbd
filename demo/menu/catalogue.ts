import type { DrawingName } from "./pictures";

/** The merchant's menu, with prices and stock. */
export type DemoCatalogue = { categories: DemoCategory[]; items: DemoMenuItem[] };

type DemoCategory = { id: string; branchId: string; name: string; sortOrder: number };

export type DemoMenuItem = {
  id: number;
  branchId: string;
  categoryId: string;
  name: string;
  price: number;
  /** The current special price; null if there is none. */
  promoPrice: number | null;
  /** The station that prepares the dish. */
  stationId: "BAR" | "DAPUR";
  drawing: DrawingName;
  /** Whether the dish is on the menu at the moment. */
  isActive: boolean;
  /** How many pieces are in stock; null if the stock isn't counted. */
  stockQty: number | null;
  /**
   * The price on delivery marketplaces, which keep a part of it; null if the dish isn't sold there.
   */
  onlinePrice: number | null;
};

/**
 * A part of a branch's menu. Its items get consecutive ids from `firstId` on. So add new items at
 * the end: then the ids of the others stay the same. The last id must be below the next part's
 * `firstId`.
 */
export type MenuSection = {
  firstId: number;
  name: string;
  drawing: DrawingName;
  stationId: DemoMenuItem["stationId"];
  items: readonly (readonly [name: string, price: number, more?: Partial<DemoMenuItem>])[];
};

export function createCatalogue(menus: Record<string, readonly MenuSection[]>): DemoCatalogue {
  const sections = Object.entries(menus).flatMap(([branchId, menu]) =>
    menu.map((section, index) => ({
      ...section,
      category: {
        id: `${branchId}-${section.firstId}`,
        branchId,
        name: section.name,
        sortOrder: index + 1,
      },
    })),
  );
  return {
    categories: sections.map(({ category }) => category),
    items: sections.flatMap(({ category, firstId, drawing, stationId, items }) =>
      items.map(([name, price, more], index) => ({
        id: firstId + index,
        branchId: category.branchId,
        categoryId: category.id,
        name,
        price,
        promoPrice: null,
        stationId,
        drawing,
        isActive: true,
        stockQty: null,
        onlinePrice: null,
        ...more,
      })),
    ),
  };
}

/** The special price if there is one, else the normal price. */
export const priceOf = ({ price, promoPrice }: DemoMenuItem) => promoPrice ?? price;

export const hasNoStock = ({ stockQty }: DemoMenuItem) => stockQty !== null && stockQty <= 0;

export function findMenuItem(
  { items }: DemoCatalogue,
  branchId: string,
  menuId: number | undefined,
): DemoMenuItem | undefined {
  return items.find((item) => item.id === menuId && item.branchId === branchId);
}

type SoldDishes = { branchId: string; items: readonly { menuId?: number; quantity: number }[] };

/** Reduces the stock by the sold dishes. It stays at 0 if a till has sold more than there was. */
export function takeFromStock(catalogue: DemoCatalogue, { branchId, items }: SoldDishes): void {
  for (const { menuId, quantity } of items) {
    const item = findMenuItem(catalogue, branchId, menuId);
    if (item?.stockQty) item.stockQty = Math.max(0, item.stockQty - quantity);
  }
}

export function giveBackToStock(catalogue: DemoCatalogue, { branchId, items }: SoldDishes): void {
  for (const { menuId, quantity } of items) {
    const item = findMenuItem(catalogue, branchId, menuId);
    if (item && item.stockQty !== null) item.stockQty += quantity;
  }
}
