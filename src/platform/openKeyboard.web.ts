import type { OpenKeyboard } from "./openKeyboard.types";

/** The browser does it when the field takes the focus. */
export const openKeyboard: OpenKeyboard = () => () => {};
