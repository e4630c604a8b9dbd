import { getSessionToken } from "../../session/session";
import { countAnswers } from "../api/reach";
import { nameOf } from "./entries";
import type { OutboxItem } from "./outboxItem";

/**
 * What happened before is told before. But what is ahead may fail for ever: waiting for it ends once it was tried three
 * times, or others of its kind, in vain while the backend answered others. It stays in the queue all the same. Only in
 * memory: a new start of the app is as patient as the first.
 */
const MAX_TRIES = 3;

/** With a queue at the counter, each sale begins a run: tries within this time count once. Tests may be in a hurry. */
export const patience = { betweenTriesMs: 60_000 };

/** What a try without an answer counts: a bad line swallows any request, some of them several times. */
const SILENT_TRY = 0.25;

type Vain = { tries: number; answers: number; at: number; id: string; byOthers: number };

/**
 * By entry, and by kind. `at`: when a try last counted, and `answers`: how many had come by then. `byOthers`: tries of
 * other entries than `id`, the first. One alone says nothing of its kind.
 */
const inVain = new Map<string, Vain>();

/** The entry's own, and that of its kind. */
type Keys = readonly [id: string, kind: string];

export function noteVainTry(keys: Keys, isSilent: boolean): void {
  // Without a session most of them fail, whatever they are.
  if (getSessionToken() === "") return;
  const answers = countAnswers();
  const [id] = keys;
  for (const key of keys) {
    const last = inVain.get(key) ?? { tries: 0, answers: 0, at: 0, id, byOthers: 0 };
    inVain.set(key, last);
    if (last.answers === answers) continue;
    const weight = isSilent ? SILENT_TRY : 1;
    if (last.id !== id) last.byOthers += weight;
    // Where the clock was set meanwhile, one try more counts, and nobody waits for the former time.
    if (Math.abs(Date.now() - last.at) < patience.betweenTriesMs) continue;
    last.tries += weight;
    Object.assign(last, { answers, at: Date.now() });
  }
}

export function noteAnswered(keys: Keys): void {
  for (const key of keys) inVain.delete(key);
}

function isInVain([id, kind]: Keys): boolean {
  const ofKind = inVain.get(kind);
  const isKindInVain = ofKind && Math.min(ofKind.tries, ofKind.byOthers) >= MAX_TRIES;
  return isKindInVain || (inVain.get(id)?.tries ?? 0) >= MAX_TRIES;
}

/** Whether others may wait for it: it wasn't refused, and goes out as soon as the backend can be reached. */
export const isOnItsWay = (item: OutboxItem): boolean =>
  !item.isRefused && !isInVain(keysOfItem(item));

export const keysOfItem = (item: OutboxItem): Keys => [item.id, nameOf(item)];

type Row = { id: string; tableName: string };
export const keysOfRow = ({ id, tableName }: Row): Keys => [id, tableName];
export const isRowInVain = (row: Row) => isInVain(keysOfRow(row));
