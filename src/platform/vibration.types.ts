/** Makes the device vibrate. Does nothing if it can't. */
export type Vibrate = (durationMs: number) => void;
