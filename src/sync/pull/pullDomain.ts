import { getWatermark, setWatermark } from "../../backend/outbox/syncState";
import { run, type SqlValue, type Statements } from "../../base/db/database";
import { insertRecords, type WhenTaken } from "../../base/db/insertRecords";
import { noteFailure } from "../../base/failures";
import { type JsonRecord, readRecord } from "../../base/reading";
import type { BoundTerminal } from "../../session/binding";
import type { PullDomain } from "./domains";
import { ask, askForAll } from "./requests";
import { writeRows } from "./writeRows";

const FIRST_LIMIT = 200;

/** Brings what has changed in a domain since its last pull, and gives the number of rows that came. */
export async function pullDomain(domain: PullDomain, terminal: BoundTerminal): Promise<number> {
  const { key, path, isHistory, table, ofBranch, before, followUp } = domain;
  const { pull: since } = await getWatermark(key);
  // What is there before the first answer may be of another branch.
  const isFirst = since === "";
  if (!isFirst) await before?.().catch(noteFailure("prepare a pull"));
  const askWith = async (limit: number) => {
    const { body, ...times } = await ask({
      path,
      params: { ...(since && { since }), limit },
      terminal,
      refusal: (status) => new Error(`Pull ${key}: HTTP ${status}`),
    });
    const list = listOf(body);
    const isWhole = list !== undefined && (list.length > 0 || readRecord(body).success !== false);
    return { rows: list ?? [], isWhole, ...times };
  };
  const { rows, isWhole, askedAt, begunAt } = await (isHistory
    ? askWith(FIRST_LIMIT)
    : askForAll(FIRST_LIMIT, askWith));
  const isAnswer = isWhole || rows.length > 0;
  if (isFirst && isAnswer && ofBranch) await run(`DELETE FROM ${table} WHERE ${ofBranch}`);
  const isTaken = await writeDomain(domain, rows.map(readRecord), begunAt, terminal.branchId);
  // What was left alone or hasn't come must not be skipped by the next pull.
  if (isWhole && isTaken) await setWatermark(key, { pull: askedAt });
  await followUp?.().catch(noteFailure("end a pull"));
  return rows.length;
}

function listOf(body: unknown): unknown[] | undefined {
  const { data } = readRecord(body);
  return [body, data, readRecord(data).items].find(Array.isArray);
}

/** Gives false when something newer was left as it is. */
async function writeDomain(
  { table, columns, requireFirst, upsert, leavesNewer, isHistory, after }: PullDomain,
  rows: readonly JsonRecord[],
  syncDate: string,
  branchId: string,
): Promise<boolean> {
  let isTaken = true;
  const names = Object.keys(columns);
  const whenTaken: WhenTaken = {
    ...(upsert ? { onConflict: `(${names[0]}) DO UPDATE SET ${upsert}` } : { or: "REPLACE" }),
    ...(isHistory && { or: "IGNORE" }),
  };
  const [readKey] = Object.values(columns);
  const usable = requireFirst ? rows.filter((row) => readKey?.(row) !== "") : rows;
  await writeRows(usable, async (some, tx) => {
    // What follows a record of the past is meant for those alone that were written.
    for (const group of isHistory ? some.map((row) => [row]) : [some]) {
      const records = group.map((row) => {
        const record: Record<string, SqlValue> = { syncDate };
        for (const name of names) record[name] = columns[name]?.(row) ?? null;
        return record;
      });
      const written = await insertRecords(tx, table, records, whenTaken);
      if (leavesNewer && (await isAnyLeft(table, records, syncDate, tx))) isTaken = false;
      if (written === 0) continue;
      await after?.(group, { tx, syncDate, branchId }).catch(noteFailure("follow a pulled row"));
    }
  });
  return isTaken;
}

/** What was taken over carries the time of the question. */
async function isAnyLeft(
  table: string,
  records: readonly Record<string, SqlValue>[],
  syncDate: string,
  tx: Statements,
): Promise<boolean> {
  const left = await tx.queryFirst(
    `SELECT id FROM ${table}
     WHERE id IN (SELECT value FROM json_each(?)) AND syncDate IS NOT ? LIMIT 1`,
    [JSON.stringify(records.map(({ id }) => id)), syncDate],
  );
  return left !== null;
}
