/**
 * Reads what the merchant has set for bills. `tillSettings.ts` keeps these settings for all
 * screens, and uses the default values in this file until it has them. No function here rejects.
 */

import { initDb, query } from "../../base/db/database";
import { loadRoundingRows, readMerchantSetting } from "../../base/db/merchantSettings";
import { logIfItFails } from "../../base/failures";
import { getCachedCurrency } from "../../base/money/currency";
import { readCount, readNumber, readRecord, readText } from "../../base/reading";
import { getJSON } from "../../base/store";
import { ROUNDING_STEP_KEY } from "../posConfig/keys";
import { FEE_DEFAULTS, TAX_DEFAULT } from "./feeDefaults";
import { isMarketplaceMode } from "./saleNames";

export type ServiceConfig = {
  enabled: boolean;
  type: "PERCENT" | "FIXED";
  /** In percent. */
  rate: number;
  fixed: number;
  /** False for the built-in default. Bills then mark the service charge as an estimate. */
  fromServer: boolean;
};

/** The service charge if the merchant has set none. */
export const SERVICE_LEGACY: Readonly<ServiceConfig> = {
  enabled: true,
  type: "PERCENT",
  rate: FEE_DEFAULTS.serviceRate * 100,
  fixed: 0,
  fromServer: false,
};

/** Whether the currency is the Australian dollar. Without `currency`, that of the branch counts. */
function isAud(currency?: string): boolean {
  return (currency?.trim() || getCachedCurrency().code).toUpperCase() === "AUD";
}

/** The tax rate in percent if the merchant has set none. */
export function defaultTaxRate(currency?: string): number {
  return isAud(currency) ? 10 : TAX_DEFAULT;
}

/**
 * The rounding step if the merchant has set none: 1 in AUD, else 100. A step of 100 dollars would
 * round most bills to 0.
 */
export function defaultRoundStep(currency?: string): number {
  return isAud(currency) ? 1 : FEE_DEFAULTS.roundStep;
}

/** The id of the branch whose settings are stored on this device; empty if it isn't known. */
export async function getActiveBranchId(): Promise<string> {
  return readText((await readMerchantSetting("Branch", "Name"))?.value2).trim();
}

/**
 * The tax rate in percent. The branch's own rate overrides the merchant's. 0 if the merchant has
 * switched the tax off.
 */
export async function getTaxRate(currency?: string, branchId = ""): Promise<number> {
  if ((await readMerchantSetting("Tax", "Enabled"))?.value1 === "0") return 0;
  const branch = branchId.trim() || (await getActiveBranchId());
  for (const key of branch ? [`PPN_${branch}`, "PPN"] : ["PPN"]) {
    // An empty rate counts as 0.
    const rate = readNumber((await readMerchantSetting("Tax", key))?.value1);
    if (rate >= 0 && rate <= 100) return rate;
  }
  return defaultTaxRate(currency);
}

export async function getServiceConfig(): Promise<ServiceConfig> {
  const values = new Map<string, string>();
  await logIfItFails("read the service charge", async () => {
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

/** The step to which totals are rounded. The terminal's own step overrides the merchant's. */
export async function getRoundStep(currency?: string): Promise<number> {
  const terminalStep = readCount(readRecord(await getJSON<unknown>(ROUNDING_STEP_KEY)).step);
  if (terminalStep > 0) return terminalStep;
  const steps = (await loadRoundingRows()).filter(({ name }) => name === "step");
  return (
    steps.map(({ value }) => readCount(value)).find((step) => step > 0) ??
    defaultRoundStep(currency)
  );
}

const PACKAGED_MODES = /TAKE|BAWA|BUNGKUS|PULANG|DELIVER|ANTAR|KIRIM|OJEK|PICKUP|AMBIL/;

/**
 * The packaging fee for takeaway and delivery orders; 0 in all other sales modes, and if the
 * merchant charges none.
 */
export async function getPackagingFee(mode: string): Promise<number> {
  const name = mode.toUpperCase();
  if (name.includes("DINE") || !(PACKAGED_MODES.test(name) || isMarketplaceMode(name))) return 0;
  const fee = await readMerchantSetting("Packaging", "Fee");
  return readText(fee?.value2).trim() === "1" ? readCount(fee?.value1) : 0;
}
