import { createListeners } from "../../base/listeners";

/** A stand-in: nobody is ever asked. */
export const onBackendAsked = createListeners().subscribe;
