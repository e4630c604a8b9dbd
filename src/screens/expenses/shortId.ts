/** Shortens an entry's id for the list. Entries of the same minute can look the same. */
export const shortId = (id: string) => (id.length > 14 ? `${id.slice(0, 11)}…` : id);
