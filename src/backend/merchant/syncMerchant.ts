/**
 * The merchant's type, and whether delivery and tips are offered. They come from the merchant's
 * profile in the backend. If it doesn't have them, the stored values are used, else the defaults.
 * For the type, the device's binding comes before the default.
 */

import { initDb } from "../../base/db/database";
import { logAndReturn } from "../../base/failures";
import { firstDefined, firstText } from "../../base/reading";
import { getBinding, loadBinding, saveBinding } from "../../session/binding";
import type { MerchantType } from "../../session/merchantType";
import {
  deliveryFlag,
  restoreCachedMerchantType,
  setCachedMerchantType,
  tipFlag,
} from "./cachedMerchant";
import { fetchProfileRecords, readStoredSetting, storeSetting } from "./profile";

let restoring: Promise<void> | undefined;

/**
 * Applies the stored settings, once for all callers. A user stays signed in when the app restarts,
 * and while the merchant's type isn't known, the sales of a shop can't be sent to the backend.
 * Never rejects.
 */
export function restoreMerchantSettings(): Promise<void> {
  restoring ??= restore().catch((error) => {
    // The next call tries again.
    restoring = undefined;
    logAndReturn("read the merchant's settings")(error);
  });
  return restoring;
}

async function restore(): Promise<void> {
  await initDb();
  deliveryFlag.restore(await readStoredFlag("Delivery"));
  tipFlag.restore(await readStoredFlag("Tip"));
  const type = await readStoredOrBoundType();
  if (type !== undefined) restoreCachedMerchantType(type);
}

/** Updates the merchant's type, and whether delivery and tips are offered. Returns the type. */
export async function syncMerchantTypeFromProfile(): Promise<MerchantType> {
  deliveryFlag.recall(await readStoredFlag("Delivery"));
  tipFlag.recall(await readStoredFlag("Tip"));
  await loadBinding();
  const terminalId = getBinding()?.terminalId;
  const records = await fetchProfileRecords();
  const delivery = firstDefined(records, ["isDeliveryEnabled", "is_delivery_enabled"]);
  if (delivery !== undefined) await storeFlag("Delivery", deliveryFlag.set(delivery));
  const tip = firstDefined(records, ["tipEnabled", "tip_enabled"]);
  if (tip !== undefined) await storeFlag("Tip", tipFlag.set(tip));
  const text = firstText(records, ["merchantType", "merchant_type", "type"]);
  if (text === "") return setCachedMerchantType(await readStoredOrBoundType());
  const type = setCachedMerchantType(text);
  if (getBinding()?.terminalId === terminalId) correctBinding(type);
  await storeSetting("Merchant", "Type", type, "");
  return type;
}

/**
 * Corrects the merchant's type in the device's binding. The cashier screen offers what the
 * binding's type can sell, but the backend accepts only what the profile's type can sell.
 */
function correctBinding(merchantType: MerchantType): void {
  const binding = getBinding();
  if (binding && binding.merchantType !== merchantType) saveBinding({ ...binding, merchantType });
}

/** Returns the stored type; if there is none, that of the device's binding. */
async function readStoredOrBoundType(): Promise<string | undefined> {
  const [type] = await readStoredSetting("Merchant", "Type");
  if (type !== undefined) return type;
  await loadBinding();
  return getBinding()?.merchantType;
}

async function readStoredFlag(name: "Delivery" | "Tip"): Promise<boolean | undefined> {
  const [value] = await readStoredSetting("Merchant", name);
  return value === undefined ? undefined : value.trim() !== "0";
}

function storeFlag(name: "Delivery" | "Tip", isOn: boolean): Promise<void> {
  return storeSetting("Merchant", name, isOn ? "1" : "0", "");
}
