/** Shortens an entry's id for the list. The part that is shown is enough to tell entries apart. */
export const shortId = (id: string) => (id.length > 14 ? `${id.slice(0, 11)}…` : id);
