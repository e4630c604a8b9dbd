import { createListeners } from "../../base/listeners";

const listeners = createListeners();

/** The listener hears of every shift that is opened or closed, and reads the state itself. */
export const subscribeShiftGuard = listeners.subscribe;
export const notifyShiftChanged = listeners.notify;
