import { createListeners } from "../../base/listeners";

const listeners = createListeners();

/**
 * Calls the listener when staff in the menu management, or a message of the backend, have marked a
 * dish as sold out or as available again. The listener then has to load the menu.
 */
export const subscribeMenuChanges = listeners.subscribe;
export const notifyMenuChanged = listeners.notify;
