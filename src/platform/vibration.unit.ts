import type { Vibrate } from "./vibration.types";

/** How long the device has vibrated, each time. */
export const unitVibrations: number[] = [];

export const vibrate: Vibrate = (durationMs) => {
  unitVibrations.push(durationMs);
};
