/**
 * Keeps the focused field visible when the keyboard covers a part of the window. Returns a function
 * that ends this.
 */
export type KeepFocusInSight = () => () => void;
