/*
 * Serves one branch's dishes from the merchant's catalogue in the different formats that devices
 * ask for. Each route starts with itemsOf, which picks the branch's dishes, and then maps them to
 * its own fields. The pull routes are handed a source with the branch, the merchant and the
 * backend's address, while the first route builds one itself so that it can use the same helpers.
 * A stockQty of null stands for a dish whose stock isn't tracked, and the online menu reports 99
 * for it.
 */
import { readCount } from "../../src/base/reading";
import { type DemoMenuItem, hasNoStock, priceOf } from "../menu/catalogue";
import {
  backendUrlFrom,
  createPullRoute,
  findBranch,
  type PullSource,
  toNumberFlag,
} from "../pull";
import { ok, type Route, refuse } from "../route";

/**
 * The routes for a branch's menu. "api/merchant/pos/menu" returns categories and dishes in one
 * answer, with no more dishes than the request allows. The older routes return several lists.
 */
export const menuRoutes: Route[] = [
  {
    method: "GET",
    path: "api/merchant/pos/menu",
    signedIn: true,
    handle({ headers, query }, merchant) {
      const branch = findBranch(merchant, query.branchId);
      // The branch must be known before the source is built, because the helpers read its id
      // without a check.
      if (!branch) return refuse(404, "BRANCH_NOT_FOUND", "Cabang tidak ditemukan.");
      const source = { branch, merchant, url: backendUrlFrom(headers) };
      const items = itemsOf(source);
      // A limit that reads as 0 means no limit: of 120 dishes, a limit of 50 returns the first 50
      // and 0 returns all 120. Categories are never cut, so one can arrive without its dishes.
      return ok({
        merchant: { name: merchant.name, type: merchant.type, ...branch.priceSettings },
        categories: merchant.catalogue.categories
          .filter(({ branchId }) => branchId === branch.id)
          .map(({ id, name, sortOrder }) => ({ id, name, sortOrder })),
        menuItems: items.slice(0, readCount(query.limit) || items.length).map((item) => ({
          id: item.id,
          name: item.name,
          categoryId: item.categoryId,
          price: item.price,
          promoPrice: item.promoPrice,
          imageUrl: pictureUrlOf(source, item),
          isActive: item.isActive,
          trackStock: item.stockQty !== null,
          stockQty: item.stockQty,
        })),
      });
    },
  },
  createPullRoute("main/get-menu", (source) =>
    itemsOf(source).map((item) => ({
      menuId: String(item.id),
      name: item.name,
      price: priceOf(item),
      categoryId: item.categoryId,
      groupId: item.stationId === "BAR" ? "g-minum" : "g-makan",
      stationId: item.stationId,
      flagActive: toNumberFlag(item.isActive),
      soldOut: toNumberFlag(hasNoStock(item)),
      imageUrl: pictureUrlOf(source, item),
    })),
  ),
  createPullRoute("main/get-branch-menu", (source) =>
    itemsOf(source).map((item) => ({
      branchId: item.branchId,
      menuId: String(item.id),
      stationId: item.stationId,
      qty: item.stockQty,
      flagSoldOut: toNumberFlag(hasNoStock(item)),
      flagActive: toNumberFlag(item.isActive),
    })),
  ),
  createPullRoute("v1/pull/get-menu-online", (source) =>
    itemsOf(source)
      .filter(({ onlinePrice }) => onlinePrice !== null)
      .map((item) => ({
        menuId: String(item.id),
        name: item.name,
        price: item.onlinePrice,
        stock: item.stockQty ?? 99,
        gofoodId: `GF-${item.id}`,
        grabId: `GB-${item.id}`,
        flagActive: toNumberFlag(item.isActive),
      })),
  ),
];

/**
 * Inactive dishes are kept, and the routes send their state along. The catalogue's order is kept
 * too, which decides the dishes that a limit cuts off.
 */
const itemsOf = ({ branch, merchant }: PullSource) =>
  merchant.catalogue.items.filter(({ branchId }) => branchId === branch.id);

/**
 * The address follows from the dish's id alone: dish 12 gets a path that ends in
 * "/demo/pictures/12.svg".
 */
const pictureUrlOf = ({ url }: PullSource, { id }: DemoMenuItem) =>
  `${url}/demo/pictures/${id}.svg`;
