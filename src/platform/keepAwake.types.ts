/**
 * Keeps the screen on until the returned function is called; with several names, until the last one's.
 * Does nothing on a device that refuses.
 */
export type StayAwake = (name: string) => () => void;
