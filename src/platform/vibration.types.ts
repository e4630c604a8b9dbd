/** Does nothing on a device that can't. */
export type Vibrate = (durationMs: number) => void;
