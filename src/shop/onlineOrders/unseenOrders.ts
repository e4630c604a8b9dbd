import { createListeners } from "../../base/listeners";

/** Whether guests have ordered online since anybody has looked at their orders here. */
let areUnseen = false;

const listeners = createListeners();

export const subscribeUnseenOrders = listeners.subscribe;

export const areOrdersUnseen = () => areUnseen;

export function noteOrdersUnseen(next: boolean): void {
  if (next === areUnseen) return;
  areUnseen = next;
  listeners.notify();
}
