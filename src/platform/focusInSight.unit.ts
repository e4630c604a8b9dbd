import type { KeepFocusInSight } from "./focusInSight.types";

/** Does nothing, because tests have no keyboard. */
export const keepFocusInSight: KeepFocusInSight = () => () => {};
