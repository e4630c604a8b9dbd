import { createListeners } from "../../base/listeners";

const listeners = createListeners();

/**
 * Calls the listener after each opening or closing of a shift. The listener gets no data: it loads
 * the state itself.
 */
export const subscribeShiftGuard = listeners.subscribe;
export const notifyShiftChanged = listeners.notify;
