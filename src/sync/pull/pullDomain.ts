import {
  FIRST_ROW_LIMIT,
  fetchAllRows,
  type ListPage,
  readPage,
} from "../../backend/api/fetchAllRows";
import { type PullGuard, startPullGuard } from "../../backend/outbox/pullGuard";
import { getWatermark, setWatermark } from "../../backend/outbox/syncState";
import { run, type SqlValue, type Transaction, withPullTransaction } from "../../base/db/database";
import { type ConflictRule, insertRecords } from "../../base/db/insertRecords";
import { logAndReturn } from "../../base/failures";
import { type JsonRecord, readRecord } from "../../base/reading";
import type { BoundTerminal } from "../../session/binding";
import type { PullDomain } from "./domains";
import { fetchForPull, type RequestStartTime } from "./requests";
import { writePulledRows } from "./writePulledRows";

/**
 * Pulls the rows of a domain that have changed since its last pull, and stores them. Returns their
 * number. If a later page can't be fetched, stores the rows before it and then rejects.
 * `fromBegin`: pulls all rows.
 */
export async function pullDomain(
  domain: PullDomain,
  terminal: BoundTerminal,
  fromBegin = false,
): Promise<number> {
  const { key, path, history, table, guard, ofBranch, beforePull, afterPull } = domain;
  const since = fromBegin ? "" : (await getWatermark(key)).pull;
  // If there was no pull yet, the stored rows may belong to another branch.
  const isFirst = since === "";
  if (!isFirst) await beforePull?.().catch(logAndReturn("prepare a pull"));
  const isNewBranch = isFirst && ofBranch;
  const pullGuard = guard && !isNewBranch ? await startPullGuard(guard.table) : undefined;
  const fetchPage = async (limit: number, page: number): Promise<ListPage & RequestStartTime> => {
    const { body, ...times } = await fetchForPull({
      path,
      params: { ...(since && { since }), limit, ...(page > 1 && { page }) },
      terminal,
      refusal: (status) => new Error(`Pull ${key}: HTTP ${status}`),
    });
    return { ...readPage(body), ...times };
  };
  const answer =
    history && isFirst
      ? fetchPage(FIRST_ROW_LIMIT, 1)
      : fetchAllRows(fetchPage, (row) => keyOf(domain, row));
  const { rows, isWhole, askedAt, begunAt, failure } = await answer;
  const hasAnswer = isWhole || rows.length > 0;
  if (isNewBranch && hasAnswer) await run(`DELETE FROM ${table} WHERE ${ofBranch}`);
  const context = { pullGuard, syncDate: begunAt, branchId: terminal.branchId };
  const records = rows.map(readRecord);
  const completed = (await domain.complete?.(records)) ?? records;
  const isAllWritten = await writeDomain(domain, completed, context);
  // The time is only stored if all rows were fetched and written. Otherwise the next pull would
  // skip the missing ones.
  if (isWhole && isAllWritten) await setWatermark(key, { pull: askedAt });
  if (isWhole && pullGuard && !history && !guard?.comesAgain) {
    const unsyncedIds = await findUnsyncedRows(domain, pullGuard);
    if (unsyncedIds.length > 0 && !isFirst) {
      await setWatermark(key, { pull: "" });
      return pullDomain(domain, terminal, true);
    }
    await run(`UPDATE ${table} SET syncDate = ? WHERE id IN (SELECT value FROM json_each(?))`, [
      begunAt,
      JSON.stringify(unsyncedIds),
    ]);
  }
  await afterPull?.().catch(logAndReturn("end a pull"));
  if (failure) throw failure;
  return rows.length;
}

function keyOf({ columns, keyColumns = 1 }: PullDomain, row: JsonRecord): string {
  const key = Object.values(columns).slice(0, keyColumns);
  return JSON.stringify(key.map((read) => read(row)));
}

/**
 * Finds rows that were changed on this device, weren't in the answer, and have no unsent change.
 * Refused changes don't count as unsent. After a refusal, the backend has nothing new to send, so
 * only a pull of the whole list brings its values. If the whole list doesn't have a row either, the
 * row doesn't exist in the backend.
 */
async function findUnsyncedRows(
  { table, guard }: PullDomain,
  pullGuard: PullGuard,
): Promise<SqlValue[]> {
  return withPullTransaction(async (tx) => {
    const canOverwrite = await pullGuard.compare(tx);
    const changed = await tx.query(`SELECT * FROM ${table} WHERE syncDate IS NULL`);
    return changed
      .filter((row) => guard && canOverwrite(guard.keyOf(row)))
      .map(({ id = null }) => id);
  });
}

type PullContext = { pullGuard: PullGuard | undefined; syncDate: string; branchId: string };

/**
 * Writes pulled rows. Returns false if the next pull must fetch some of them again, because this
 * device has newer values, or because a record of the past couldn't be written. Rejects if a row of
 * any other domain can't be written.
 */
async function writeDomain(
  domain: PullDomain,
  rows: readonly JsonRecord[],
  { pullGuard, syncDate, branchId }: PullContext,
): Promise<boolean> {
  const { table, columns, keyColumns = 1, requireFirst, upsert, guard, history } = domain;
  let isAllWritten = true;
  const names = Object.keys(columns);
  const key = names.slice(0, keyColumns).join();
  const conflictRule: ConflictRule = {
    ...(upsert ? { onConflict: `(${key}) DO UPDATE SET ${upsert}` } : { or: "REPLACE" }),
    ...(history && { or: "IGNORE" }),
  };
  const [readKey] = Object.values(columns);
  const usable = requireFirst ? rows.filter((row) => readKey?.(row) !== "") : rows;
  const write = async (chunk: readonly JsonRecord[], tx: Transaction) => {
    const canOverwrite = await pullGuard?.compare(tx);
    const toRecord = (row: JsonRecord) => {
      const record: Record<string, SqlValue> = { syncDate };
      for (const name of names) record[name] = columns[name]?.(row) ?? null;
      if (guard && canOverwrite?.(guard.keyOf(record)) === false) record.syncDate = null;
      return record;
    };
    // Records of the past are written one by one, because `afterWrite` may only be called for those
    // that were really written.
    for (const group of history ? chunk.map((row) => [row]) : [chunk]) {
      const records = group.map(toRecord);
      const hasNewerValues = records.some((record) => record.syncDate === null);
      if (hasNewerValues && !guard?.comesAgain) isAllWritten = false;
      const written = await insertRecords(tx, table, records, conflictRule);
      const context = { tx, syncDate, branchId };
      if (written > 0)
        await domain.afterWrite?.(group, context).catch(logAndReturn("react to a pulled row"));
      else if (!hasNewerValues) for (const row of group) await history?.update?.(row, context);
    }
  };
  const onRowFailure = (error: unknown) => {
    isAllWritten = false;
    logAndReturn("write a pulled row")(error);
  };
  await writePulledRows(usable, write, history && onRowFailure);
  return isAllWritten;
}
