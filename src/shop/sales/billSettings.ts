/**
 * What the merchant has set for bills. A screen asks once when it opens; until the answer is there it
 * goes by the defaults below. No call ever fails.
 */

import { initDb, query } from "../../base/db/database";
import { loadRoundingRows, readMerchantSetting } from "../../base/db/merchantSettings";
import { ignoreFailure } from "../../base/failures";
import { getCachedCurrency } from "../../base/money/currency";
import { readCount, readNumber, readRecord, readText } from "../../base/reading";
import { getJSON } from "../../base/store";
import { ROUNDING_STEP_KEY } from "../posConfig/keys";
import { FEE_DEFAULTS, TAX_DEFAULT } from "./feeDefaults";
import { isMarketplaceMode } from "./saleNames";

export type ServiceConfig = {
  enabled: boolean;
  type: "PERCENT" | "FIXED";
  /** Percent. */
  rate: number;
  fixed: number;
  /** False for the built-in default, which people are shown as an estimate. */
  fromServer: boolean;
};

export const SERVICE_LEGACY: Readonly<ServiceConfig> = {
  enabled: true,
  type: "PERCENT",
  rate: FEE_DEFAULTS.serviceRate * 100,
  fixed: 0,
  fromServer: false,
};

/** Without a currency, that of the branch counts. */
function isAud(currency?: string): boolean {
  return (currency?.trim() || getCachedCurrency().code).toUpperCase() === "AUD";
}

/** Percent. */
export function defaultTaxRate(currency?: string): number {
  return isAud(currency) ? 10 : TAX_DEFAULT;
}

/** A step of 100 would round most bills in dollars to nothing. */
export function defaultRoundStep(currency?: string): number {
  return isAud(currency) ? 1 : FEE_DEFAULTS.roundStep;
}

/** The branch whose settings the device holds; the empty text when it is not known. */
export async function getActiveBranchId(): Promise<string> {
  return readText((await readMerchantSetting("Branch", "Name"))?.value2).trim();
}

/** In percent. The branch's own rate comes before the merchant's, and neither counts while he takes no tax. */
export async function getTaxRate(currency?: string, branchId = ""): Promise<number> {
  if ((await readMerchantSetting("Tax", "Enabled"))?.value1 === "0") return 0;
  const branch = branchId.trim() || (await getActiveBranchId());
  for (const key of branch ? [`PPN_${branch}`, "PPN"] : ["PPN"]) {
    // A rate that was left empty is a rate of 0.
    const rate = readNumber((await readMerchantSetting("Tax", key))?.value1);
    if (rate >= 0 && rate <= 100) return rate;
  }
  return defaultTaxRate(currency);
}

export async function getServiceConfig(): Promise<ServiceConfig> {
  const values = new Map<string, string>();
  await ignoreFailure("read the service charge", async () => {
    await initDb();
    const rows = await query<{ key2: string; value1: string | null }>(
      "SELECT key2, value1 FROM ms_setting WHERE key1 = 'Service' LIMIT 10",
    );
    for (const { key2, value1 } of rows) {
      const name = key2.trim().toLowerCase();
      if (!values.has(name) && value1 !== null) values.set(name, String(value1).trim());
    }
  });
  const enabled = values.get("enabled");
  if (enabled === undefined) return { ...SERVICE_LEGACY };
  return {
    enabled: enabled !== "0",
    type: values.get("type")?.toUpperCase() === "FIXED" ? "FIXED" : "PERCENT",
    rate: Math.max(0, readNumber(values.get("rate")) || 0),
    fixed: readCount(values.get("fixed")),
    fromServer: true,
  };
}

/** What the backend has set for the terminal comes before the merchant's settings. */
export async function getRoundStep(currency?: string): Promise<number> {
  const ofTerminal = readCount(readRecord(await getJSON<unknown>(ROUNDING_STEP_KEY)).step);
  if (ofTerminal > 0) return ofTerminal;
  const steps = (await loadRoundingRows()).filter(({ name }) => name === "step");
  return (
    steps.map(({ value }) => readCount(value)).find((step) => step > 0) ??
    defaultRoundStep(currency)
  );
}

const PACKED = /TAKE|BAWA|BUNGKUS|PULANG|DELIVER|ANTAR|KIRIM|OJEK|PICKUP|AMBIL/;

/** What packaging costs in this sales mode; guests who eat here need none. */
export async function getPackagingFee(mode: string): Promise<number> {
  const name = mode.toUpperCase();
  if (name.includes("DINE") || !(PACKED.test(name) || isMarketplaceMode(name))) return 0;
  const fee = await readMerchantSetting("Packaging", "Fee");
  return readText(fee?.value2).trim() === "1" ? readCount(fee?.value1) : 0;
}
