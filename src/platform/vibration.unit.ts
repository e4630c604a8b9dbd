import type { Vibrate } from "./vibration.types";

/** The durations of all vibrations so far. */
export const unitVibrations: number[] = [];

export const vibrate: Vibrate = (durationMs) => {
  unitVibrations.push(durationMs);
};
