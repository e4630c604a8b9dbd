/**
 * Pulls the merchant's whole menu from the backend, together with settings such as tax and fees.
 */

import { fetchWithRisingLimit } from "../../backend/api/fetchAllRows";
import { startPullGuard } from "../../backend/outbox/pullGuard";
import { setWatermark } from "../../backend/outbox/syncState";
import { type Statements, withPullTransaction } from "../../base/db/database";
import { insertRecords } from "../../base/db/insertRecords";
import { saveMerchantSetting } from "../../base/db/merchantSettings";
import { LOCALE_BY_CURRENCY } from "../../base/money/currency";
import { firstNonNull, isRecord, type JsonRecord, readRecord, readText } from "../../base/reading";
import { roundHalfUp } from "../../base/rounding";
import type { BoundTerminal } from "../../session/binding";
import { persistReceiptPrefs } from "../../shop/receipt/receiptPrefs";
import { toColumnNumber, toColumnText } from "./columnValues";
import { fetchForPull } from "./requests";
import { IS_NEWER_HERE, overwriteColumnsSql, overwriteUnlessNewerHereSql } from "./upserts";
import { writePulledRows } from "./writePulledRows";

const PATH = "api/merchant/pos/menu";
const FIRST_LIMIT = 500;

/**
 * Thrown if the backend has no route that returns the whole menu. Such an older backend returns it
 * in parts, by other routes.
 */
export class KrCatalogUnavailable extends Error {
  override name = "KrCatalogUnavailable";

  constructor() {
    super("backend bukan Kr (/pos/menu 404)");
  }
}

type Catalogue = {
  askedAt: string;
  isWhole: boolean;
  merchant: JsonRecord;
  categories: unknown[];
  /** The menu items. */
  rows: unknown[];
};

/**
 * Pulls the menu and the settings, and stores them. `per`: the number of rows for each domain.
 * Rejects with `KrCatalogUnavailable` if the backend is an older one.
 */
export async function pullKrCatalog(
  terminal: BoundTerminal,
): Promise<{ per: { menu: number; branchmenu: number }; at: string }> {
  const pullGuard = await startPullGuard("ms_branchmenu");
  const catalogue = await fetchWithRisingLimit(FIRST_LIMIT, (limit) =>
    fetchCatalogue(terminal, limit),
  );
  const { askedAt: at, merchant, categories, rows, isWhole } = catalogue;
  await writePulledRows(categories.map(readRecord).filter(hasId), async (chunk, tx) => {
    const records = chunk.map((category) => toCategoryRecord(category, at));
    await insertRecords(tx, "ms_category", records, { or: "REPLACE" });
  });
  await writePulledRows(rows.map(readRecord).filter(hasId), async (chunk, tx) => {
    const menu = chunk.map((item) => toMenuRecord(item, at));
    await insertRecords(tx, "ms_menu", menu, { onConflict: UPDATE_MENU });
    const canOverwrite = await pullGuard.compare(tx);
    const branchMenu = chunk.map((item) => {
      const record = toBranchMenuRecord(item, terminal.branchId, at);
      return canOverwrite(`${record.branchId}:${record.menuId}`)
        ? record
        : { ...record, syncDate: null };
    });
    await insertRecords(tx, "ms_branchmenu", branchMenu, { onConflict: UPDATE_BRANCH_MENU });
  });
  // In one transaction: the total of a bill must not be calculated with only half of the new
  // settings.
  await withPullTransaction((tx) => writeSettings(merchant, tx));
  if (isWhole) {
    await setWatermark("menu", { pull: at });
    await setWatermark("branchmenu", { pull: at });
  }
  return { per: { menu: rows.length, branchmenu: rows.length }, at };
}

async function fetchCatalogue(terminal: BoundTerminal, limit: number): Promise<Catalogue> {
  const { body, askedAt } = await fetchForPull({
    path: PATH,
    params: { limit },
    terminal,
    refusal,
  });
  const { success, data } = readRecord(body);
  if (!success || !data) throw new Error("Pull katalog Kr: respons cacat");
  const { merchant, categories, menuItems } = readRecord(data);
  if (!isRecord(merchant) || !Array.isArray(categories) || !Array.isArray(menuItems)) {
    throw new Error("Pull katalog Kr: bentuk data tak dikenal");
  }
  return { askedAt, isWhole: true, merchant, categories, rows: menuItems };
}

function refusal(status: number): Error {
  if (status === 404) return new KrCatalogUnavailable();
  return new Error(
    status === 401
      ? "Sesi kedaluwarsa (401) — login ulang sebelum sync katalog."
      : `Pull katalog Kr: HTTP ${status}`,
  );
}

/**
 * SQL for a dish that staff have marked as sold out although there is stock, or although its stock
 * isn't counted. The pulled menu only shows a dish as sold out if its stock is 0. So a pull must
 * not remove this mark.
 */
const IS_MARKED_BY_HAND = "soldOutHere = 1 AND flagSoldOut = 1 AND (qty IS NULL OR qty > 0)";

const hasId = ({ id }: JsonRecord) => readText(id) !== "";
const toFlagActive = ({ isActive }: JsonRecord) => (isActive ? 1 : 0);

function toCategoryRecord({ id, name, sortOrder }: JsonRecord, syncDate: string) {
  return {
    id: readText(id),
    categoryName: readText(name),
    sortOrder: toColumnNumber(sortOrder),
    flagActive: 1,
    syncDate,
  };
}

// Has no `stationId`, and neither has `toBranchMenuRecord`: staff assign dishes to printer stations
// on this device.
function toMenuRecord(item: JsonRecord, syncDate: string) {
  return {
    id: readText(item.id),
    menuName: readText(item.name),
    categoryId: toColumnText(item.categoryId),
    price: toColumnNumber(firstNonNull(item, "promoPrice", "price")),
    imageUrl: toColumnText(item.imageUrl),
    flagActive: toFlagActive(item),
    syncDate,
  };
}

const UPDATE_MENU = `(id) DO UPDATE SET ${overwriteColumnsSql(...Object.keys(toMenuRecord({}, "")))}`;

function toBranchMenuRecord(item: JsonRecord, branchId: string, syncDate: string) {
  return {
    branchId,
    menuId: readText(item.id),
    ...toStockColumns(item),
    flagActive: toFlagActive(item),
    syncDate,
  };
}

// `qty` and `flagSoldOut` aren't always overwritten.
const { qty, flagSoldOut, ...otherColumns } = toBranchMenuRecord({}, "", "");
const UPDATE_BRANCH_MENU = `(branchId, menuId) DO UPDATE SET ${overwriteUnlessNewerHereSql("qty")},
  flagSoldOut = iif(${IS_NEWER_HERE} OR (${IS_MARKED_BY_HAND}), flagSoldOut, excluded.flagSoldOut),
  ${overwriteColumnsSql(...Object.keys(otherColumns))}`;

/**
 * Reads the stock of a dish. `qty` is null if the stock isn't counted: with 0, the dashboard would
 * show the dish as low on stock.
 */
function toStockColumns({ trackStock, stockQty }: JsonRecord) {
  if (!trackStock) return { qty: null, flagSoldOut: 0 };
  const qty = toColumnNumber(stockQty);
  const isCounted = stockQty !== undefined && stockQty !== null;
  return { qty, flagSoldOut: isCounted && qty <= 0 ? 1 : 0 };
}

async function writeSettings(merchant: JsonRecord, tx: Statements) {
  const save = (key1: string, key2: string, value1: string | number, value2: string | null) =>
    saveMerchantSetting(key1, key2, String(value1), value2, tx);
  // Whether the answer has one of these fields. A field with null counts too: the merchant has
  // emptied it.
  const hasAnyField = (...fields: string[]) => fields.some((field) => field in merchant);
  const toFlagText = (field: string) => (merchant[field] === true ? "1" : "0");
  const readAmount = (field: string) => Math.max(0, roundHalfUp(toColumnNumber(merchant[field])));

  const currency = readText(merchant.currency).toUpperCase();
  if (currency === "IDR" || currency === "AUD") {
    await save("Branch", "Currency", currency, LOCALE_BY_CURRENCY[currency]);
  }
  if (hasAnyField("enableTax")) await save("Tax", "Enabled", merchant.enableTax ? "1" : "0", null);
  if (merchant.enableTax) {
    await save("Tax", "PPN", toColumnNumber(merchant.taxPercentage, 11), null);
  }
  if (hasAnyField("enablePackagingFee", "packagingFeeAmount")) {
    await save(
      "Packaging",
      "Fee",
      readAmount("packagingFeeAmount"),
      toFlagText("enablePackagingFee"),
    );
  }
  if (
    hasAnyField(
      "enableServiceCharge",
      "serviceChargeType",
      "serviceChargePercent",
      "serviceChargeFixedAmount",
    )
  ) {
    const isFixed = readText(merchant.serviceChargeType).trim().toUpperCase() === "FIXED";
    await save("Service", "Enabled", toFlagText("enableServiceCharge"), "1");
    await save("Service", "Type", isFixed ? "FIXED" : "PERCENT", "1");
    await save("Service", "Rate", Math.max(0, toColumnNumber(merchant.serviceChargePercent)), "1");
    await save("Service", "Fixed", readAmount("serviceChargeFixedAmount"), "1");
  }
  await save("Rounding", "Step", 1, "kr-lane");
  await persistReceiptPrefs(merchant, tx.run);
}
