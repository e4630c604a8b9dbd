/** Keeps the times at which the device last exchanged data with the backend. */

import { getDb, initDb, type Statements } from "../../base/db/database";
import { logIfItFails } from "../../base/failures";
import { dbNowLocal } from "../../base/time/format";
import { getLastContact, persistOutbox, setLastContact } from "./outbox";

export type Watermark = { push: string; pull: string };

/**
 * Returns the stored times of the last push and pull under this name. Pulls are stored by their
 * kind of data, such as "member", but pushes by table or kind of outbox item, such as "order". So
 * usually only one of the two times is set. An empty text means that there is no time, or that it
 * can't be read.
 */
export async function getWatermark(domain: string, on: Statements = getDb()): Promise<Watermark> {
  try {
    const row = await on.queryFirst<{ pushDateTime: string | null; pullDateTime: string | null }>(
      "SELECT pushDateTime, pullDateTime FROM tr_sync WHERE syncType = ?",
      [domain],
    );
    return { push: row?.pushDateTime ?? "", pull: row?.pullDateTime ?? "" };
  } catch {
    return { push: "", pull: "" };
  }
}

/** Returns when anything was last pulled; empty if nothing ever was. */
export async function loadLastPullTime(): Promise<string> {
  await initDb();
  const row = await getDb().queryFirst<{ at: string | null }>(
    "SELECT MAX(pullDateTime) AS at FROM tr_sync",
  );
  return row?.at ?? "";
}

/**
 * Stores the time of a push or pull, under the names that `getWatermark` uses. A time that isn't
 * given stays as it is. With an empty `pull`, the next pull fetches all rows. Never rejects.
 */
export async function setWatermark(
  domain: string,
  { push, pull }: Partial<Watermark>,
  on: Statements = getDb(),
): Promise<void> {
  await logIfItFails("store the time of a push or pull", async () => {
    await on.run(
      `INSERT INTO tr_sync (syncType, pushDateTime, pullDateTime)
       VALUES (?, COALESCE(?, ''), COALESCE(?, ''))
       ON CONFLICT(syncType) DO UPDATE SET
         pushDateTime = COALESCE(?, pushDateTime, ''), pullDateTime = COALESCE(?, pullDateTime, '')`,
      [domain, push ?? null, pull ?? null, push ?? null, pull ?? null],
    );
  });
}

export const WARN_SYNC_DAYS = 3;
export const FORCE_SYNC_DAYS = 7;

const DAY_MS = 86_400_000;

/**
 * Tells how long ago the last contact with the backend was. `warn3`: over three days, so users are
 * warned. `block7`: over seven days. A device with a backend then takes no payments. Also `block7`
 * if there was no contact, or if the stored time hasn't been read yet.
 */
export type SyncWarnLevel = "ok" | "warn3" | "block7";

/** Records a contact with the backend. Its time is also shown to users as that of the last push. */
export function noteServerContact(): void {
  setLastContact(Date.now(), dbNowLocal());
  void persistOutbox();
}

/**
 * Like `noteServerContact`, but doesn't change the time that users see as that of the last push.
 */
export function noteContactTime(): void {
  setLastContact(Date.now());
  void persistOutbox();
}

export function getLastSync(): string {
  return getLastContact().text;
}

export function getLastSyncMs(): number {
  return getLastContact().ms;
}

export function syncWarnLevel(time?: number): SyncWarnLevel {
  const age = Date.now() - (time && time > 0 ? time : lastContactTime());
  if (!(age <= FORCE_SYNC_DAYS * DAY_MS)) return "block7";
  return age > WARN_SYNC_DAYS * DAY_MS ? "warn3" : "ok";
}

export function shouldForceSync(time?: number | string): boolean {
  const given = typeof time === "string" && time !== "" ? Date.parse(time) : time;
  const reference = typeof given === "number" ? given : lastContactTime();
  return !(reference > 0 && Date.now() - reference <= FORCE_SYNC_DAYS * DAY_MS);
}

/** Returns NaN if there was no contact. */
function lastContactTime(): number {
  const { ms, text } = getLastContact();
  return ms || Date.parse(text);
}
