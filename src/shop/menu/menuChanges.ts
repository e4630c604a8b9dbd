import { createListeners } from "../../base/listeners";

const listeners = createListeners();

/**
 * Calls the listener when a dish is sold out or available again. The listener then has to load the
 * menu.
 */
export const subscribeMenuChanges = listeners.subscribe;
export const notifyMenuChanged = listeners.notify;
