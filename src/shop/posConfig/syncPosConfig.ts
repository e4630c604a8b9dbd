import { type JsonRecord, readRecord } from "../../base/reading";
import { readItemForChange, setJSON, updateJSON } from "../../base/store";
import * as keys from "./keys";
import { parsePaymentMethods } from "./paymentMethods";
import { parseRequireProof } from "./paymentProof";
import {
  parseAutoPrint,
  parsePayTabs,
  parsePosFlags,
  parsePromoGate,
  readSwitch,
} from "./posBehavior";
import type { PosConfig } from "./posConfig";
import { fetchTerminalPosConfig } from "./terminalSetup";

/**
 * Pulls the terminal's settings from the backend and stores them. Returns false without a usable
 * answer; nothing is changed then.
 */
export async function syncPosConfigFromServer(terminalId: string): Promise<boolean> {
  const id = terminalId.trim();
  if (id === "") return false;
  const answer = await fetchTerminalPosConfig(id);
  if (!answer.ok || answer.fromDummy) return false;
  await storeConfig(answer.data);
  return true;
}

async function storeConfig(config: PosConfig): Promise<void> {
  const { posBehavior, deliveryFee, workforce } = config;
  const syncedAt = new Date().toISOString();
  await updateJSON<unknown>(keys.STOCK_OPTIONS_KEY, {}, (stored) => ({
    ...readRecord(stored),
    lowLimit: String(config.defaultLowStockThreshold),
    thresholdSyncedAt: syncedAt,
    ...readStockFlags(posBehavior, syncedAt),
  }));
  if ((await readItemForChange(keys.TABLE_TIMER_CFG_KEY)) === null) {
    await setJSON(keys.TABLE_TIMER_CFG_KEY, {
      enabled: true,
      limit: String(config.timerDefaultLimitMin),
      warnBefore: String(config.timerWarnBeforeMin),
      startMode: "duduk",
      autoExtend: false,
    });
  }
  await setJSON(keys.MEMBER_LOOKUP_KEY, { enabled: config.memberLookupEnabled });
  await setJSON(keys.POS_FLAGS_KEY, parsePosFlags(config));
  await setJSON(keys.DELIVERY_FEE_KEY, deliveryFee);
  await setJSON(keys.ROUNDING_STEP_KEY, { step: config.roundingStep });
  await setJSON(keys.WORKFORCE_KEY, workforce);
  await setJSON(keys.PRINT_DESTINATIONS_KEY, { destinations: config.printDestinations });
  await setJSON(keys.PAYMENT_TABS_KEY, parsePayTabs(posBehavior));
  await setJSON(keys.PROMO_KEY, parsePromoGate(posBehavior));
  await setJSON(keys.AUTO_PRINT_KEY, { enabled: parseAutoPrint(posBehavior) });
  await setJSON(keys.REQUIRE_PROOF_KEY, { required: parseRequireProof(config) });
  await setJSON(keys.PAYMENT_METHODS_KEY, parsePaymentMethods(config));
}

/**
 * Returns the stock switches that the backend has sent. One that it has sent as null gets its
 * default value. For the others, the device keeps its own values.
 */
function readStockFlags({ allowSellEmpty, trackStock }: JsonRecord, syncedAt: string): JsonRecord {
  const flags = {
    ...(allowSellEmpty !== undefined && { allowSellEmpty: readSwitch(allowSellEmpty, false) }),
    ...(trackStock !== undefined && { trackStock: readSwitch(trackStock, true) }),
  };
  return Object.keys(flags).length > 0 ? { ...flags, stockFlagsSyncedAt: syncedAt } : flags;
}
