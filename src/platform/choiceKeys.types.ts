/**
 * Makes radio buttons, switches and other choices usable with a keyboard: the space bar chooses
 * one, the arrow keys choose the next one. Returns a function that ends this.
 */
export type ListenToChoiceKeys = () => () => void;
