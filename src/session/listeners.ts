import { createListeners } from "../base/listeners";

/** Called after every change of the session, the terminal binding or the offline grants. */
export const sessionListeners = createListeners();

/**
 * Called when a session has ended, for whatever reason. Everything that belongs to the session must
 * stop then.
 */
export const sessionEndListeners = createListeners();

export const onSessionEnd = sessionEndListeners.subscribe;
