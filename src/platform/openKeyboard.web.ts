import type { OpenKeyboard } from "./openKeyboard.types";

/** Does nothing, because the browser opens the keyboard when the field gets the focus. */
export const openKeyboard: OpenKeyboard = () => () => {};
