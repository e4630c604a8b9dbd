/**
 * Keeps the merchant's type and settings in memory. Until they are known, they have default values.
 */

import { callListener, type Unsubscribe } from "../../base/listeners";
import { type MerchantType, normalizeMerchantType } from "../../session/merchantType";

let type: MerchantType = "RESTAURANT";
let isTypeSet = false;

export function getCachedMerchantType(): MerchantType {
  return type;
}

export function setCachedMerchantType(value: unknown): MerchantType {
  type = normalizeMerchantType(value);
  isTypeSet = true;
  return type;
}

/**
 * Sets the type that was stored before this start of the app. A type that has been set since stays.
 */
export function restoreCachedMerchantType(value: unknown): void {
  if (!isTypeSet) type = normalizeMerchantType(value);
}

type FlagListener = (isOn: boolean) => void;

function createFlag(defaultValue: boolean, parse: (value: unknown) => boolean) {
  const listeners = new Set<FlagListener>();
  let isOn = defaultValue;
  let isSet = false;

  function change(next: boolean): void {
    if (next === isOn) return;
    isOn = next;
    for (const listener of [...listeners]) callListener(listener, next);
  }

  return {
    get: () => isOn,
    set(value: unknown): boolean {
      isSet = true;
      change(parse(value));
      return isOn;
    },
    /**
     * Sets the stored value, or the default if there is none. Doesn't call the listeners, because
     * the backend's value usually follows.
     */
    recall(stored: boolean | undefined): void {
      isOn = stored ?? defaultValue;
    },
    /**
     * Sets the value that was stored before this start of the app, unless one has been set since.
     * Calls the listeners, because a screen may already be open.
     */
    restore(stored: boolean | undefined): void {
      if (!isSet && stored !== undefined) change(stored);
    },
    subscribe(listener: FlagListener): Unsubscribe {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
  };
}

/** Whether the cashier can choose delivery as a sales mode. */
export const deliveryFlag = createFlag(true, (value) =>
  typeof value === "string"
    ? !["", "false", "0", "no", "off"].includes(value.trim().toLowerCase())
    : Boolean(value ?? true),
);
export const getCachedDeliveryEnabled = deliveryFlag.get;
export const setCachedDeliveryEnabled = deliveryFlag.set;
export const subscribeDeliveryFlag = deliveryFlag.subscribe;

/** Whether the payment screen offers a tip. */
export const tipFlag = createFlag(false, (value) =>
  typeof value === "string"
    ? ["true", "1", "yes", "y", "on"].includes(value.trim().toLowerCase())
    : Boolean(value),
);
export const getCachedTipEnabled = tipFlag.get;
export const setCachedTipEnabled = tipFlag.set;
export const subscribeTipFlag = tipFlag.subscribe;
