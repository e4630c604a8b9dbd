import { createListeners, type Unsubscribe } from "../src/base/listeners";

/** A live message to the merchant's devices, for example about a new online order. */
export type MerchantEvent = {
  type: string;
  terminalId?: string;
  branchId?: string;
  payload: Record<string, unknown>;
};

export type MerchantEventBus = {
  subscribe(listener: (event: MerchantEvent) => void): Unsubscribe;
  publish(event: MerchantEvent): void;
};

export function createMerchantEventBus(): MerchantEventBus {
  const { subscribe, notify } = createListeners<[MerchantEvent]>();
  return { subscribe, publish: notify };
}
