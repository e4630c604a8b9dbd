/** Enough of an entry's id to tell it from its neighbours. */
export const shortId = (id: string) => (id.length > 14 ? `${id.slice(0, 11)}…` : id);
