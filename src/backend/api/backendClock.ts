/** How far the device's clock is ahead of the backend's, in milliseconds, and what it said then. */
let told: { leadMs: number; at: number } | undefined;

/** undefined until the backend has said, and once more when the clock has been set back since. */
export const getClockLead = () => (told && Date.now() >= told.at ? told.leadMs : undefined);

/** Takes the header `Date` of an answer. */
export function noteBackendDate(date: string | null): void {
  const there = Date.parse(date ?? "");
  const at = Date.now();
  if (!Number.isNaN(there)) told = { leadMs: at - there, at };
}
