/**
 * The text below a dish on kitchen tickets: the guest's wishes and the extras, without prices.
 * Tills send it to the backend, for kitchens on other devices.
 */
export function kitchenNote(note: string, extras: readonly string[]): string {
  const added = extras.map((name) => `+${name.trim() || "modifier"}`);
  return [note.trim(), ...added].filter(Boolean).join("; ");
}

/**
 * Removes a discount such as "disc-2000" from the end of a dish's note. Tills add it for the
 * backend, which also sends the note to the kitchen.
 */
export function withoutDiscount(note: string): string {
  return note.replace(/(^|; )disc-\d+$/, "");
}
