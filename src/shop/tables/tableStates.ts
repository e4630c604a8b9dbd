/**
 * The states of a table. A pull stores the backend's own word, such as "OCCUPIED". `tableStateOf`
 * turns it into one of these.
 */
export const TABLE_STATES = ["kosong", "terisi", "dipesan", "gabung"] as const;

export type TableState = (typeof TABLE_STATES)[number];

const STATE_WORDS: Readonly<Record<Exclude<TableState, "kosong">, readonly string[]>> = {
  terisi: ["occupied", "busy", "terisi", "isi"],
  dipesan: ["reserved", "booked", "booking", "res", "reservasi", "dipesan"],
  gabung: ["merged", "merge", "combined", "join", "gabung"],
};

/** All words for a table that isn't free. */
export const NOT_FREE_WORDS: readonly string[] = Object.values(STATE_WORDS).flat();

export const RESERVED_WORDS = STATE_WORDS.dipesan;
export const SEATED_WORDS: readonly string[] = [...STATE_WORDS.terisi, ...STATE_WORDS.gabung];

/** Reads a stored state, or the backend's word for one. An unknown word counts as free. */
export function tableStateOf(word: string | null | undefined): TableState {
  const text = (word ?? "").trim().toLowerCase();
  const states = Object.keys(STATE_WORDS) as (keyof typeof STATE_WORDS)[];
  return states.find((state) => STATE_WORDS[state].includes(text)) ?? "kosong";
}

/** Whether guests sit at a table with this state. Merged tables count as occupied. */
export const hasSeatedGuests = (state: TableState) => state === "terisi" || state === "gabung";
