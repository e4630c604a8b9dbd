/**
 * Makes radio buttons, switches and other choices usable with a keyboard. The space bar chooses the
 * focused one. In a group of radio buttons, the arrow keys choose the next or the previous one.
 * Returns a function that ends this.
 */
export type ListenToChoiceKeys = () => () => void;
