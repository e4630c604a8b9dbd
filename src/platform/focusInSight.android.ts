import type { KeepFocusInSight } from "./focusInSight.types";

/** Each list does it that gets lower. */
export const keepFocusInSight: KeepFocusInSight = () => () => {};
