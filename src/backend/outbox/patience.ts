import { getSessionToken } from "../../session/session";
import { countAnswers } from "../api/reach";
import { nameOf } from "./entries";
import type { OutboxItem } from "./outboxItem";

/**
 * What happened before is told before. But what is ahead may fail for ever: waiting for it ends once three runs of the
 * push have tried it, or others of its kind, in vain while the backend answered others. It stays in the queue all the
 * same. Only in memory: a new start of the app is as patient as the first.
 */
const MAX_TRIES = 3;

/** What a try without an answer counts: a bad line swallows any request, some of them several times. */
const SILENT_TRY = 0.25;

type Vain = { tries: number; answers: number; run: number; id: string; byOthers: number };

/**
 * By entry, and by kind. `answers`: how many had come when it last failed. `byOthers`: tries of other
 * entries than `id`, the first. One alone says nothing of its kind.
 */
const inVain = new Map<string, Vain>();
let run = 0;

export function beginTries(): void {
  run += 1;
}

/** The entry's own, and that of its kind. */
type Keys = readonly [id: string, kind: string];

export function noteVainTry(keys: Keys, isSilent: boolean): void {
  // Without a session most of them fail, whatever they are.
  if (getSessionToken() === "") return;
  const answers = countAnswers();
  const [id] = keys;
  for (const key of keys) {
    const last = inVain.get(key) ?? { tries: 0, answers: 0, run: 0, id, byOthers: 0 };
    inVain.set(key, last);
    if (last.answers === answers) continue;
    const weight = isSilent ? SILENT_TRY : 1;
    if (last.id !== id) last.byOthers += weight;
    if (last.run === run) continue;
    last.tries += weight;
    Object.assign(last, { answers, run });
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
