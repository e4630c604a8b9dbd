/** What the cook reads below a dish, here and on the backend's tickets: what the guest wants, and no money. */
export function kitchenNote(note: string, extras: readonly string[]): string {
  const added = extras.map((name) => `+${name.trim() || "modifier"}`);
  return [note.trim(), ...added].filter(Boolean).join("; ");
}

/** Tills of older versions tell the backend of a discount at the end of a dish's note. */
export function withoutDiscount(note: string): string {
  return note.replace(/(^|; )disc-\d+$/, "");
}
