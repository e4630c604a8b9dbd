import { createListeners } from "../listeners";

/** Whether a live channel to the backend is open. The channels' client says so, screens show it. */
let connected = false;
const listeners = createListeners<[boolean]>();

export const subscribeWsStatus = listeners.subscribe;

export function getWsConnected(): boolean {
  return connected;
}

export function noteWsConnected(isOpen: boolean): void {
  connected = isOpen;
  listeners.notify(isOpen);
}
