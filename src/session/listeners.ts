import { createListeners } from "../base/listeners";

/** Called after every change of the session, the terminal binding or the offline grants. */
export const sessionListeners = createListeners();

/** Called when a session has ended, whatever ended it, so that what belongs to it can stop. */
export const sessionEndListeners = createListeners();

export const onSessionEnd = sessionEndListeners.subscribe;
