/** What the cook reads below a dish, here and on the backend's tickets: what the guest wants, and no money. */
export function kitchenNote(note: string, extras: readonly string[]): string {
  const added = extras.map((name) => `+${name.trim() || "modifier"}`);
  return [note.trim(), ...added].filter(Boolean).join("; ");
}

/** The backend is told of a dish's discount at the end of its note, and hands it on to the kitchen. */
export function withoutDiscount(note: string): string {
  return note.replace(/(^|; )disc-\d+$/, "");
}
