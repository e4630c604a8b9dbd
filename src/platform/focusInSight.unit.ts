import type { KeepFocusInSight } from "./focusInSight.types";

/** No test has a keyboard. */
export const keepFocusInSight: KeepFocusInSight = () => () => {};
