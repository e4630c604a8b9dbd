/** Keeps the field that is typed in within sight when the keyboard takes a part of the window. */
export type KeepFocusInSight = () => () => void;
