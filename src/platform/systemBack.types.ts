/**
 * Hears the device's own way back: the tablet's key or gesture, the browser's button. Whoever
 * subscribed last is asked first; `true` says that the press was used.
 */
export type OnSystemBack = (listener: () => boolean) => () => void;
