import type { Drawing } from "./pictures";

/** What the merchant sells, and what is left of it. */
export type DemoCatalogue = { categories: DemoCategory[]; items: DemoMenuItem[] };

type DemoCategory = { id: string; branchId: string; name: string; sortOrder: number };

export type DemoMenuItem = {
  id: number;
  branchId: string;
  categoryId: string;
  name: string;
  price: number;
  /** What it costs for now. */
  promoPrice: number | null;
  /** Where it is made. */
  stationId: "BAR" | "DAPUR";
  drawing: Drawing;
  /** Not on the menu for the time being. */
  isActive: boolean;
  /** null for what is made as long as there are guests. */
  stockQty: number | null;
  /** Marketplaces sell it too, dearer, since they take a share. */
  onlinePrice: number | null;
};

/** A part of a branch's menu; its items get their numbers in order, so new ones go to its end. */
export type MenuSection = {
  firstId: number;
  name: string;
  drawing: Drawing;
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

/** What one costs today. */
export const priceOf = ({ price, promoPrice }: DemoMenuItem) => promoPrice ?? price;

export const isSoldOut = ({ stockQty }: DemoMenuItem) => stockQty !== null && stockQty <= 0;

export function findMenuItem(
  { items }: DemoCatalogue,
  branchId: string,
  menuId: number | undefined,
): DemoMenuItem | undefined {
  return items.find((item) => item.id === menuId && item.branchId === branchId);
}

type Sold = { branchId: string; items: readonly { menuId?: number; quantity: number }[] };

/** A till may have sold more than there was. */
export function takeFromStock(catalogue: DemoCatalogue, { branchId, items }: Sold): void {
  for (const { menuId, quantity } of items) {
    const item = findMenuItem(catalogue, branchId, menuId);
    if (item?.stockQty) item.stockQty = Math.max(0, item.stockQty - quantity);
  }
}

export function giveBackToStock(catalogue: DemoCatalogue, { branchId, items }: Sold): void {
  for (const { menuId, quantity } of items) {
    const item = findMenuItem(catalogue, branchId, menuId);
    if (item && item.stockQty !== null) item.stockQty += quantity;
  }
}
