/** Shortens an entry's id for the list. The rest is enough to tell entries apart. */
export const shortId = (id: string) => (id.length > 14 ? `${id.slice(0, 11)}…` : id);
