import { askForList, FIRST_LIMIT, type Page, readPage } from "../../backend/api/pages";
import { beginQuestion, type Question } from "../../backend/outbox/ownNews";
import { getWatermark, setWatermark } from "../../backend/outbox/syncState";
import { run, type SqlValue, type Statements, takeIn } from "../../base/db/database";
import { insertRecords, type WhenTaken } from "../../base/db/insertRecords";
import { noteFailure } from "../../base/failures";
import { type JsonRecord, readRecord } from "../../base/reading";
import type { BoundTerminal } from "../../session/binding";
import type { PullDomain } from "./domains";
import { ask, type Times } from "./requests";
import { writeRows } from "./writeRows";

/** Brings what has changed in a domain since its last pull, and gives the number of rows that came. */
export async function pullDomain(
  domain: PullDomain,
  terminal: BoundTerminal,
  fromBegin = false,
): Promise<number> {
  const { key, path, isHistory, table, news, ofBranch, before, followUp } = domain;
  const since = fromBegin ? "" : (await getWatermark(key)).pull;
  // What is there before the first answer may be of another branch.
  const isFirst = since === "";
  if (!isFirst) await before?.().catch(noteFailure("prepare a pull"));
  const isNew = isFirst && ofBranch;
  const question = news && !isNew ? await beginQuestion(news.of) : undefined;
  const askWith = async (limit: number, page: number): Promise<Page & Times> => {
    const { body, ...times } = await ask({
      path,
      params: { ...(since && { since }), limit, ...(page > 1 && { page }) },
      terminal,
      refusal: (status) => new Error(`Pull ${key}: HTTP ${status}`),
    });
    return { ...readPage(body), ...times };
  };
  const answer =
    isHistory && isFirst
      ? askWith(FIRST_LIMIT, 1)
      : askForList(askWith, (row) => keyOf(domain, row));
  const { rows, isWhole, askedAt, begunAt, failure } = await answer;
  const isAnswer = isWhole || rows.length > 0;
  if (isNew && isAnswer) await run(`DELETE FROM ${table} WHERE ${ofBranch}`);
  const writing = { question, syncDate: begunAt, branchId: terminal.branchId };
  const isTaken = await writeDomain(domain, rows.map(readRecord), writing);
  // What was left alone or hasn't come must not be skipped by the next pull.
  if (isWhole && isTaken) await setWatermark(key, { pull: askedAt });
  if (isWhole && question && !isHistory && !news?.comesAgain) {
    const unheard = await findUnheard(domain, question);
    if (unheard.length > 0 && !isFirst) {
      await setWatermark(key, { pull: "" });
      return pullDomain(domain, terminal, true);
    }
    await run(`UPDATE ${table} SET syncDate = ? WHERE id IN (SELECT value FROM json_each(?))`, [
      begunAt,
      JSON.stringify(unheard),
    ]);
  }
  await followUp?.().catch(noteFailure("end a pull"));
  if (failure) throw failure;
  return rows.length;
}

function keyOf({ columns, keyColumns = 1 }: PullDomain, row: JsonRecord): string {
  const key = Object.values(columns).slice(0, keyColumns);
  return JSON.stringify(key.map((read) => read(row)));
}

/**
 * Rows that have changed here and wait for nothing, but weren't in the answer. What the backend has refused has
 * changed nothing there, so only a list of everything tells how they stand. Whom that doesn't name, it doesn't know.
 */
async function findUnheard({ table, news }: PullDomain, question: Question): Promise<SqlValue[]> {
  return takeIn(async (tx) => {
    const takesOver = await question.compare(tx);
    const changed = await tx.query(`SELECT * FROM ${table} WHERE syncDate IS NULL`);
    return changed.filter((row) => news && takesOver(news.keyOf(row))).map(({ id = null }) => id);
  });
}

type Writing = { question: Question | undefined; syncDate: string; branchId: string };

/** Gives false when something newer was left as it is. */
async function writeDomain(
  {
    table,
    columns,
    keyColumns = 1,
    requireFirst,
    upsert,
    news,
    isHistory,
    after,
    follow,
  }: PullDomain,
  rows: readonly JsonRecord[],
  { question, syncDate, branchId }: Writing,
): Promise<boolean> {
  let isTaken = true;
  const names = Object.keys(columns);
  const key = names.slice(0, keyColumns).join();
  const whenTaken: WhenTaken = {
    ...(upsert ? { onConflict: `(${key}) DO UPDATE SET ${upsert}` } : { or: "REPLACE" }),
    ...(isHistory && { or: "IGNORE" }),
  };
  const [readKey] = Object.values(columns);
  const usable = requireFirst ? rows.filter((row) => readKey?.(row) !== "") : rows;
  const write = async (some: readonly JsonRecord[], tx: Statements) => {
    const takesOver = await question?.compare(tx);
    const toRecord = (row: JsonRecord) => {
      const record: Record<string, SqlValue> = { syncDate };
      for (const name of names) record[name] = columns[name]?.(row) ?? null;
      if (news && takesOver?.(news.keyOf(record)) === false) record.syncDate = null;
      return record;
    };
    // What follows a record of the past is meant for those alone that were written.
    for (const group of isHistory ? some.map((row) => [row]) : [some]) {
      const records = group.map(toRecord);
      const isLeft = records.some((record) => record.syncDate === null);
      if (isLeft && !news?.comesAgain) isTaken = false;
      const written = await insertRecords(tx, table, records, whenTaken);
      const writing = { tx, syncDate, branchId };
      if (written > 0) await after?.(group, writing).catch(noteFailure("follow a pulled row"));
      else if (!isLeft) for (const row of group) await follow?.(row, writing);
    }
  };
  const leaveOut = (error: unknown) => {
    isTaken = false;
    noteFailure("write a pulled row")(error);
  };
  await writeRows(usable, write, isHistory && leaveOut);
  return isTaken;
}
