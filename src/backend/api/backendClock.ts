/** How far the device's clock is ahead of the backend's, in milliseconds; undefined until the backend has said. */
let leadMs: number | undefined;

export const getClockLead = () => leadMs;

/** Takes the header `Date` of an answer. */
export function noteBackendDate(date: string | null): void {
  const there = Date.parse(date ?? "");
  if (!Number.isNaN(there)) leadMs = Date.now() - there;
}
