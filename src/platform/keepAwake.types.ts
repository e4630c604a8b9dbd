/**
 * Keeps the screen on until the returned function is called. After calls with several names, the
 * screen stays on until all of them have ended. Calls with the same name end together. Does nothing
 * if the device refuses.
 */
export type StayAwake = (name: string) => () => void;
