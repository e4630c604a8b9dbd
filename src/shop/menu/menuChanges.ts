import { createListeners } from "../../base/listeners";

const listeners = createListeners();

/** The listener hears when a dish was sold out or came back, and reads the menu itself. */
export const subscribeMenuChanges = listeners.subscribe;
export const notifyMenuChanged = listeners.notify;
