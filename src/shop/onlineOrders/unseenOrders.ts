import { createListeners } from "../../base/listeners";

/** Whether online orders have arrived that the cashier may not have seen yet. */
let areUnseen = false;

const listeners = createListeners();

export const subscribeUnseenOrders = listeners.subscribe;

export const areOrdersUnseen = () => areUnseen;

export function setOrdersUnseen(next: boolean): void {
  if (next === areUnseen) return;
  areUnseen = next;
  listeners.notify();
}
