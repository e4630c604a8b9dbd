/** What this run knows of the merchant; until then, the usual. */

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

/** For the value of an earlier run: one that was set in this run stays. */
export function restoreCachedMerchantType(value: unknown): void {
  if (!isTypeSet) type = normalizeMerchantType(value);
}

type FlagListener = (isOn: boolean) => void;

function createFlag(usual: boolean, parse: (value: unknown) => boolean) {
  const listeners = new Set<FlagListener>();
  let isOn = usual;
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
    /** Takes the stored value without telling anybody, ahead of what the backend is about to say. */
    recall(stored: boolean | undefined): void {
      isOn = stored ?? usual;
    },
    /** For the value of an earlier run, as with the type. A screen may have opened before. */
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

/** Whether delivery channels are offered as ways of selling. */
export const deliveryFlag = createFlag(true, (value) =>
  typeof value === "string"
    ? !["", "false", "0", "no", "off"].includes(value.trim().toLowerCase())
    : Boolean(value ?? true),
);
export const getCachedDeliveryEnabled = deliveryFlag.get;
export const setCachedDeliveryEnabled = deliveryFlag.set;
export const subscribeDeliveryFlag = deliveryFlag.subscribe;

/** Whether the pay screen offers a tip. */
export const tipFlag = createFlag(false, (value) =>
  typeof value === "string"
    ? ["true", "1", "yes", "y", "on"].includes(value.trim().toLowerCase())
    : Boolean(value),
);
export const getCachedTipEnabled = tipFlag.get;
export const setCachedTipEnabled = tipFlag.set;
export const subscribeTipFlag = tipFlag.subscribe;
