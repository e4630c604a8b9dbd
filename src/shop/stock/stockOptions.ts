import { logAndReturn } from "../../base/failures";
import { readRecord, readText } from "../../base/reading";
import { getJSON, updateJSON } from "../../base/store";
import { STOCK_OPTIONS_KEY } from "../posConfig/keys";

/**
 * The branch's settings for its stock. Some of them are updated from the backend, after each
 * sign-in and daily.
 */
export type StockOptions = {
  trackStock: boolean;
  lowWarn: boolean;
  /** A number as the user has typed it; may be empty. */
  lowLimit: string;
  allowSellEmpty: boolean;
  onlineSync: boolean;
};

const DEFAULT_OPTIONS: StockOptions = {
  trackStock: true,
  lowWarn: true,
  lowLimit: "5",
  allowSellEmpty: false,
  onlineSync: true,
};

export async function loadStockOptions(): Promise<StockOptions> {
  const stored = readRecord(await getJSON<unknown>(STOCK_OPTIONS_KEY));
  const readSwitch = (name: Exclude<keyof StockOptions, "lowLimit">) =>
    typeof stored[name] === "boolean" ? stored[name] : DEFAULT_OPTIONS[name];
  return {
    trackStock: readSwitch("trackStock"),
    lowWarn: readSwitch("lowWarn"),
    lowLimit: readText(stored.lowLimit ?? DEFAULT_OPTIONS.lowLimit),
    allowSellEmpty: readSwitch("allowSellEmpty"),
    onlineSync: readSwitch("onlineSync"),
  };
}

/** Stores only the changed settings, because the same record also has settings from the backend. */
export async function changeStockOptions(change: Partial<StockOptions>): Promise<void> {
  await updateJSON<unknown>(STOCK_OPTIONS_KEY, {}, (stored) => ({
    ...readRecord(stored),
    ...change,
  })).catch(logAndReturn("store the settings of the stock"));
}
