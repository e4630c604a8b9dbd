import { createListeners } from "../../base/listeners";
import { readRecord } from "../../base/reading";
import { getJSON } from "../../base/store";
import { getBinding } from "../../session/binding";
import { posModesFor } from "../../session/merchantType";
import { STOCK_OPTIONS_KEY } from "../posConfig/keys";
import { type PosFlags, parsePosFlags } from "../posConfig/posBehavior";
import { type DeliveryFeeSchedule, readDeliveryFee } from "../posConfig/posConfig";
import { getDeliveryFeeSchedule, getPosFlags } from "../posConfig/posSettings";
import {
  defaultRoundStep,
  defaultTaxRate,
  getPackagingFee,
  getRoundStep,
  getServiceConfig,
  getTaxRate,
  SERVICE_LEGACY,
  type ServiceConfig,
} from "../sales/billSettings";

/**
 * The merchant's settings for orders, such as taxes and fees. All screens use the settings that
 * were read last, so that they show the same totals.
 */
export type TillSettings = {
  /** The tax rate in percent. */
  taxRate: number;
  service: ServiceConfig;
  roundStep: number;
  /** The packaging fee for each sales mode. */
  packaging: Readonly<Record<string, number>>;
  flags: PosFlags;
  deliveryFee: DeliveryFeeSchedule;
  sellsSoldOut: boolean;
};

let settings: TillSettings | null = null;
const listeners = createListeners();

export const subscribeTillSettings = listeners.subscribe;

/** Returns the settings that were read last. Until the first read, these are the default values. */
export function getTillSettings(): TillSettings {
  settings ??= {
    taxRate: defaultTaxRate(),
    service: { ...SERVICE_LEGACY },
    roundStep: defaultRoundStep(),
    packaging: {},
    flags: parsePosFlags({}),
    deliveryFee: readDeliveryFee({}),
    sellsSoldOut: false,
  };
  return settings;
}

let lastReadId = 0;
let hasReadSettings = false;

/** Reads the settings, unless they have been read since the app started. */
export async function loadTillSettingsOnce(): Promise<void> {
  if (!hasReadSettings) await refreshTillSettings();
}

/** Reads the settings again. Never rejects: a setting that can't be read gets its default value. */
export async function refreshTillSettings(): Promise<void> {
  lastReadId += 1;
  const readId = lastReadId;
  const modes = posModesFor(getBinding()?.merchantType);
  const [taxRate, service, roundStep, fees, flags, deliveryFee, stock] = await Promise.all([
    getTaxRate(),
    getServiceConfig(),
    getRoundStep(),
    Promise.all(modes.map(getPackagingFee)),
    getPosFlags(),
    getDeliveryFeeSchedule(),
    getJSON<unknown>(STOCK_OPTIONS_KEY),
  ]);
  if (readId !== lastReadId) return;
  hasReadSettings = true;
  const packaging = Object.fromEntries(modes.map((mode, index) => [mode, fees[index] ?? 0]));
  const sellsSoldOut = readRecord(stock).allowSellEmpty === true;
  settings = { taxRate, service, roundStep, packaging, flags, deliveryFee, sellsSoldOut };
  listeners.notify();
}
