/**
 * By how many milliseconds the device's clock is ahead of the backend's. `at`: the device's time
 * when this was measured.
 */
let measurement: { leadMs: number; at: number } | undefined;

/**
 * Returns by how many milliseconds the device's clock was ahead of the backend's at the last
 * answer. Returns undefined if no answer had a readable `Date` header yet, or if the device's clock
 * now shows an earlier time than at that answer.
 */
export const getClockLead = () =>
  measurement && Date.now() >= measurement.at ? measurement.leadMs : undefined;

/** The present time by the backend's clock, as far as it is known. */
export const getBackendTime = () => Date.now() - (getClockLead() ?? 0);

/**
 * Measures by how much the device's clock is ahead of the backend's. `date`: the `Date` header of
 * an answer that has just arrived.
 */
export function measureClockLead(date: string | null): void {
  const backendTime = Date.parse(date ?? "");
  const at = Date.now();
  if (!Number.isNaN(backendTime)) measurement = { leadMs: at - backendTime, at };
}
