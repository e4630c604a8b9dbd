import { getSessionToken } from "../../session/session";
import { countAnswers } from "../api/reach";
import { nameOf } from "./entries";
import type { OutboxItem } from "./outboxItem";

/**
 * What happened before is told before. But what is ahead may fail for ever: waiting for it ends once three runs of the
 * push have tried it, or another of its kind, in vain while the backend answered others. It stays in the queue all the
 * same. Only in memory: a new start of the app is as patient as the first.
 */
const MAX_TRIES = 3;

/** What a try without an answer counts: a bad line swallows any request, some of them several times. */
const SILENT_TRY = 0.25;

/** By entry, and by kind. `answers`: how many had come when it last failed. */
const inVain = new Map<string, { tries: number; answers: number; run: number }>();
let run = 0;

export function beginTries(): void {
  run += 1;
}

export function noteVainTry(keys: readonly string[], isSilent: boolean): void {
  // Without a session most of them fail, whatever they are.
  if (getSessionToken() === "") return;
  const answers = countAnswers();
  for (const key of keys) {
    const last = inVain.get(key) ?? { tries: 0, answers: 0, run: 0 };
    if (last.run === run || last.answers === answers) continue;
    inVain.set(key, { tries: last.tries + (isSilent ? SILENT_TRY : 1), answers, run });
  }
}

export function noteAnswered(keys: readonly string[]): void {
  for (const key of keys) inVain.delete(key);
}

const isInVain = (key: string) => (inVain.get(key)?.tries ?? 0) >= MAX_TRIES;

/** Whether others may wait for it: it wasn't refused, and goes out as soon as the backend can be reached. */
export const isOnItsWay = (item: OutboxItem): boolean =>
  !item.isRefused && !keysOfItem(item).some(isInVain);

export const keysOfItem = (item: OutboxItem) => [item.id, nameOf(item)];

type Row = { id: string; tableName: string };
export const keysOfRow = ({ id, tableName }: Row) => [id, tableName];
export const isRowInVain = (row: Row) => keysOfRow(row).some(isInVain);
