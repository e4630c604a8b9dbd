import type { StayAwake } from "./keepAwake.types";

/** The names that keep the screen on at the moment. */
export const unitAwake = new Set<string>();

export const stayAwake: StayAwake = (name) => {
  unitAwake.add(name);
  return () => void unitAwake.delete(name);
};
