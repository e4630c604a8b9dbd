import type { StayAwake } from "./keepAwake.types";

/** The names of the `stayAwake` calls that haven't ended. */
export const unitAwake = new Set<string>();

export const stayAwake: StayAwake = (name) => {
  unitAwake.add(name);
  return () => void unitAwake.delete(name);
};
