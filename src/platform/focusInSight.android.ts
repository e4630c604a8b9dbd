import type { KeepFocusInSight } from "./focusInSight.types";

/** Does nothing: on Android, each list that gets smaller scrolls to the field itself. */
export const keepFocusInSight: KeepFocusInSight = () => () => {};
