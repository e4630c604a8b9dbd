import type { Vibrate } from "./vibration.types";

export const vibrate: Vibrate = (durationMs) => {
  navigator.vibrate?.(durationMs);
};
