/**
 * Listens to the system's Back: the tablet's button or gesture, or the browser's button. The newest
 * listener is called first. If it returns true, no other one is called. While a dialog is open,
 * Back goes to the dialog, and no listener is called. Returns a function that ends this.
 */
export type OnSystemBack = (listener: () => boolean) => () => void;
