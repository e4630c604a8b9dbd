import { getWatermark, setWatermark } from "../../backend/outbox/syncState";
import { run, type SqlValue } from "../../base/db/database";
import { insertRecords, type WhenTaken } from "../../base/db/insertRecords";
import { type JsonRecord, readRecord } from "../../base/reading";
import type { BoundTerminal } from "../../session/server";
import type { PullDomain } from "./domains";
import { ask, askForAll } from "./requests";
import { writeRows } from "./writeRows";

const FIRST_LIMIT = 200;

/** Brings what has changed in a domain since its last pull, and gives the number of rows that came. */
export async function pullDomain(domain: PullDomain, terminal: BoundTerminal): Promise<number> {
  const { key, path, isHistory, table, ofBranch, tellFirst, followUp } = domain;
  const { pull: since } = await getWatermark(key);
  // What is there before the first answer may be of another branch.
  const isFirst = since === "";
  if (!isFirst) await tellFirst?.().catch(() => {});
  const askWith = async (limit: number) => {
    const { body, askedAt } = await ask({
      path,
      params: { ...(since && { since }), limit },
      terminal,
      refusal: (status) => new Error(`Pull ${key}: HTTP ${status}`),
    });
    return { rows: rowsOf(body), hasFailed: readRecord(body).success === false, askedAt };
  };
  const { rows, hasFailed, askedAt } = await (isHistory
    ? askWith(FIRST_LIMIT)
    : askForAll(FIRST_LIMIT, askWith));
  const isAnswer = rows.length > 0 || !hasFailed;
  if (isFirst && isAnswer && ofBranch) await run(`DELETE FROM ${table} WHERE ${ofBranch}`);
  await writeDomain(domain, rows.map(readRecord), askedAt, terminal.branchId);
  // A failure that calls itself an answer must not make the next pull skip what has changed.
  if (isAnswer) await setWatermark(key, { pull: askedAt });
  await followUp?.().catch(() => {});
  return rows.length;
}

function rowsOf(body: unknown): unknown[] {
  const { data } = readRecord(body);
  return [body, data, readRecord(data).items].find(Array.isArray) ?? [];
}

async function writeDomain(
  { table, columns, requireFirst, upsert, isHistory, after }: PullDomain,
  rows: readonly JsonRecord[],
  syncDate: string,
  branchId: string,
): Promise<void> {
  const whenTaken: WhenTaken = upsert
    ? { onConflict: `(id) DO UPDATE SET ${upsert}` }
    : { or: isHistory ? "IGNORE" : "REPLACE" };
  const names = Object.keys(columns);
  const [readKey] = Object.values(columns);
  const usable = requireFirst ? rows.filter((row) => readKey?.(row) !== "") : rows;
  await writeRows(usable, async (some, tx) => {
    // What follows a record of the past is meant for new ones alone.
    for (const group of isHistory ? some.map((row) => [row]) : [some]) {
      const records = group.map((row) => {
        const record: Record<string, SqlValue> = { syncDate };
        for (const name of names) record[name] = columns[name]?.(row) ?? null;
        return record;
      });
      const written = await insertRecords(tx, table, records, whenTaken);
      if (written > 0) await after?.(group, { tx, syncDate, branchId }).catch(() => {});
    }
  });
}
