import { createTroubleLog, logApp } from "../../base/appLog";
import { initDb, query, queryFirst, run } from "../../base/db/database";
import { ignoreFailure, noteFailure } from "../../base/failures";
import { tr } from "../../base/i18n/lookup";
import { uuidv7 } from "../../base/ids";
import { toBase64 } from "./bytes";
import { type JobEnvelope, type PrintKind, readEnvelope, readPayload } from "./printJob";
import { type PrintTarget, printBytes, printerOf } from "./transport";

/** Documents that no printer has taken yet. They never leave the device. */

/** What comes out later looks new, and may be cooked or paid once more. */
const KEPT_MS = 24 * 3_600_000;

/** From so many failures on a job waits behind all others. */
export const PRINT_QUEUE_MAX_RETRIES = 5;

const MAX_ATTEMPTS = 50;

export async function pendingPrintCount(): Promise<number> {
  try {
    const row = await queryFirst<{ n: number }>(
      "SELECT COUNT(*) AS n FROM tr_printqueue WHERE status IN ('antre', 'gagal')",
    );
    return row?.n ?? 0;
  } catch {
    return 0;
  }
}

/** Gives the job's id. Rejects when the database doesn't take it. */
export async function enqueuePrint(
  bytes: Uint8Array,
  target: PrintTarget | null,
  { name = "", kind = "raw", label = "" }: { name?: string; kind?: PrintKind; label?: string },
): Promise<string> {
  await initDb();
  const id = uuidv7();
  const envelope = { target, name: name.trim(), kind, label: label.trim(), retries: 0 };
  await run(
    "INSERT INTO tr_printqueue (id, payload, target, status, createdAt) VALUES (?, ?, ?, 'antre', ?)",
    [id, toBase64(bytes), JSON.stringify(envelope), new Date().toISOString()],
  );
  return id;
}

type DrainResult = Record<"attempted" | "sent" | "failed" | "remaining", number>;

type StationFound = { target: PrintTarget; name: string };

type SendAnswer = { ok: boolean; detail?: string };

type DrainOptions = {
  send?: (target: PrintTarget, bytes: Uint8Array) => Promise<SendAnswer>;
  /** Finds a printer for a job that has none. */
  resolveTarget?: (job: Pick<JobEnvelope, "name" | "kind">) => Promise<StationFound | null>;
};

let draining: Promise<DrainResult> | undefined;

/**
 * Tries what waits. Two drains side by side would print everything twice, so whoever asks meanwhile gets
 * the result of the one that runs. Never rejects.
 */
export function drainPrintQueue(options: DrainOptions = {}): Promise<DrainResult> {
  draining ??= drain(options).finally(() => {
    draining = undefined;
  });
  return draining;
}

const logFailures = createTroubleLog("printer");

async function drain({ send = printBytes, resolveTarget }: DrainOptions): Promise<DrainResult> {
  const result: DrainResult = { attempted: 0, sent: 0, failed: 0, remaining: 0 };
  const sentTo = new Set<string>();
  /** What doesn't answer once gets nothing more: each attempt may take long, and others wait. */
  const silent = new Map<string, string>();
  await dropOutdated();
  for (const { id, target: stored } of await listWaiting()) {
    if (result.attempted === MAX_ATTEMPTS) break;
    const job = readEnvelope(stored);
    const station = await findStation(job, resolveTarget);
    if (!station || silent.has(printerOf(station.target))) continue;
    const bytes = await loadPayload(id);
    if (bytes.length === 0) continue;

    result.attempted += 1;
    const answer: Promise<SendAnswer> = send(station.target, bytes);
    const { ok, detail = "" } = await answer.catch((): SendAnswer => ({ ok: false }));
    const printer = station.name || printerOf(station.target);
    if (ok) {
      if (await forget(id)) result.sent += 1;
      sentTo.add(printer);
    } else {
      if (await noteFailedPrint(id, { ...job, ...station })) result.failed += 1;
      silent.set(printerOf(station.target), `${printer}: ${detail}`);
    }
  }
  if (result.sent > 0) {
    void logApp("INFO", "printer", `${tr("sync.sent")}: ${result.sent}`, [...sentTo].join(", "));
  }
  void logFailures(silent.size > 0 ? tr("sync.failed") : "", [...silent.values()].join(", "));
  return { ...result, remaining: await pendingPrintCount() };
}

async function dropOutdated(): Promise<void> {
  await ignoreFailure("drop old prints", async () => {
    await initDb();
    const before = new Date(Date.now() - KEPT_MS).toISOString();
    const { changes } = await run("DELETE FROM tr_printqueue WHERE createdAt < ?", [before]);
    if (changes > 0) void logApp("WARN", "printer", `${tr("prn_outdated")}: ${changes}`);
  });
}

/** Those that have often failed come last: their printer may be gone for good. */
async function listWaiting(): Promise<{ id: string; target: string | null }[]> {
  try {
    await initDb();
    return await query(
      `SELECT id, target FROM tr_printqueue WHERE status IN ('antre', 'gagal')
       ORDER BY status = 'gagal', createdAt`,
    );
  } catch {
    return [];
  }
}

async function findStation(
  { target, name, kind }: JobEnvelope,
  resolveTarget: DrainOptions["resolveTarget"],
): Promise<StationFound | null> {
  if (target) return { target, name };
  const found = await resolveTarget?.({ name, kind }).catch(() => null);
  return found ? { target: found.target, name: name || found.name } : null;
}

async function loadPayload(id: string): Promise<Uint8Array> {
  const row = await queryFirst<{ payload: string | null }>(
    "SELECT payload FROM tr_printqueue WHERE id = ?",
    [id],
  ).catch(() => null);
  return readPayload(row?.payload ?? null);
}

async function forget(id: string): Promise<boolean> {
  return isWritten("DELETE FROM tr_printqueue WHERE id = ?", [id]);
}

/** A printer that was found for the job is its own from now on. */
async function noteFailedPrint(id: string, job: JobEnvelope): Promise<boolean> {
  const retries = job.retries + 1;
  const status = retries >= PRINT_QUEUE_MAX_RETRIES ? "gagal" : "antre";
  return isWritten("UPDATE tr_printqueue SET target = ?, status = ? WHERE id = ?", [
    JSON.stringify({ ...job, retries }),
    status,
    id,
  ]);
}

function isWritten(sql: string, params: string[]): Promise<boolean> {
  return run(sql, params).then(() => true, noteFailure("write to the queue of prints", false));
}
