import { createListeners } from "../base/listeners";

/** Called after changes of the session, the terminal binding or the offline grants. */
export const sessionListeners = createListeners();

/**
 * Called by `endSession`: after a sign-out, and when the backend has ended the session. Everything
 * that belongs to the session must stop then.
 */
export const sessionEndListeners = createListeners();

export const onSessionEnd = sessionEndListeners.subscribe;
