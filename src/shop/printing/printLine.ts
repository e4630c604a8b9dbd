/**
 * Each printer has a line of its own: what was made for it comes out in that order, and when it doesn't answer,
 * nobody else's documents wait. Each is stored before it is sent, and forgotten once the printer has it. One
 * comes out twice only when the app ends between the two, or when a printer prints and doesn't say so.
 */

import { createTroubleLog, logApp } from "../../base/appLog";
import { noteFailure } from "../../base/failures";
import { tr } from "../../base/i18n/lookup";
import { uuidv7 } from "../../base/ids";
import { createListeners } from "../../base/listeners";
import { inTurn } from "../../base/turns";
import type { JobEnvelope, TicketOnPaper } from "./printJob";
import {
  enqueuePrint,
  forgetPrint,
  listWaiting,
  loadPayload,
  noteFailedPrint,
  PRINT_QUEUE_MAX_RETRIES,
  pendingPrintCount,
  type WaitingPrint,
} from "./printQueue";
import { type StationChoice, stationOfJob } from "./stationChoice";
import { type PrintTarget, printBytes, printerOf, type SendResult } from "./transport";

type Failure = Extract<SendResult, { ok: false }>;

type Document = Pick<WaitingPrint, "id" | "job">;

/** What somebody is sending, or has sent although its row is still there. Nobody else may send it. */
const taken = new Set<string>();

/** Prints a new document, behind those that wait for the same printer. The id is absent where it isn't kept. */
export async function printInLine(
  { target }: StationChoice,
  bytes: Uint8Array,
  job: JobEnvelope,
): Promise<{ result: SendResult; queuedId?: string }> {
  const id = uuidv7();
  taken.add(id);
  const queuedId = await enqueuePrint(bytes, job, id).catch(() => undefined);
  const result = await inLine(
    target,
    async () => (await printWaiting(target)).failure ?? send(target, bytes, { id, job }),
  );
  if (result.ok) {
    void tellIfAllOut();
  } else {
    taken.delete(id);
    retryLater();
  }
  return { result, queuedId };
}

/** Stores a document that no station is there for. Rejects when the database doesn't take it. */
export async function keepForLater(bytes: Uint8Array, job: JobEnvelope): Promise<string> {
  const id = await enqueuePrint(bytes, job);
  retryLater();
  return id;
}

const RETRY_MS = 20_000;

let isRetryDue = false;

function retryLater(): void {
  if (isRetryDue) return;
  isRetryDue = true;
  setTimeout(() => {
    isRetryDue = false;
    void drainPrintQueue();
  }, RETRY_MS);
}

const logFailures = createTroubleLog("printer");

/** Tries all that waits, and again every 20 seconds until nothing does. Never rejects. */
export async function drainPrintQueue(): Promise<void> {
  const waiting = await listPlaced();
  // Not when all have been tried: one printer may take long, and the others needn't wait for it.
  if ((await pendingPrintCount()) > 0) retryLater();
  const stations = new Map(waiting.map(({ station }) => [printerOf(station.target), station]));
  const troubles = await Promise.all(
    Array.from(stations.values(), async ({ target, name }) => {
      const failure = await inLine(target, async () => {
        const { failure, doubt } = await printWaiting(target);
        return failure ?? doubt;
      });
      return failure ? [`${name}: ${failure.detail ?? failure.reason}`] : [];
    }),
  );
  const detail = troubles.flat().join(", ");
  void logFailures(detail && tr("sync.failed"), detail);
}

/** How each printer has failed the last time. */
const failures = new Map<string, Failure>();

/** Whoever waits while the printer fails to answer gets that failure too, and makes no long attempt of their own. */
function inLine<Result extends SendResult | null>(
  target: PrintTarget,
  task: () => Promise<Result>,
): Promise<Result | Failure> {
  const printer = printerOf(target);
  const known = failures.get(printer);
  return inTurn(`documents for ${printer}`, async () => {
    const latest = failures.get(printer);
    if (latest && latest !== known) return latest;
    const result = await task();
    if (result && !result.ok) failures.set(printer, result);
    return result;
  });
}

const printed = createListeners<[id: string]>();

/** Called with the id of each document that a printer has taken. */
export const onPrinted = printed.subscribe;

const allOut = createListeners();

/** Called when documents have come out and no other waits, for any printer. */
export const onAllOut = allOut.subscribe;

async function tellIfAllOut(): Promise<void> {
  if ((await pendingPrintCount()) === 0) allOut.notify();
}

type PlacedPrint = WaitingPrint & { station: StationChoice };

/** With the station of each, as it is now: its printer may have got another address. */
async function listPlaced(): Promise<PlacedPrint[]> {
  const stations = new Map<string, Promise<StationChoice | null>>();
  const findStation = (job: JobEnvelope) => {
    const key = JSON.stringify([job.station, job.name, job.kind]);
    const found = stations.get(key) ?? stationOfJob(job).catch(() => null);
    stations.set(key, found);
    return found;
  };
  const placed: PlacedPrint[] = [];
  for (const waiting of await listWaiting()) {
    const station = await findStation(waiting.job);
    if (station) placed.push({ ...waiting, station });
  }
  return placed;
}

/**
 * Prints what waits for a printer. `failure` has ended it. After a `doubt`, either the printer is off or its last
 * document can't be printed: the next one shows.
 */
async function printWaiting(
  target: PrintTarget,
): Promise<Record<"failure" | "doubt", Failure | null>> {
  const printer = printerOf(target);
  let rest = (await listPlaced()).filter(({ station }) => printerOf(station.target) === printer);
  let failure: Failure | null = null;
  let doubt: Failure | null = null;
  let sent = 0;
  for (let next = rest.shift(); next && !failure; next = rest.shift()) {
    const result = await sendAgain(next);
    if (result?.ok) {
      sent += 1;
      doubt = null;
    } else if (result && (doubt || result.reason !== "send-failed" || !isTired(next))) {
      failure = result;
    } else if (result) {
      doubt = result;
      rest = [...rest.filter((each) => !isTired(each)), ...rest.filter(isTired)];
    }
  }
  if (sent > 0) {
    void logApp("INFO", "printer", `${tr("sync.sent")}: ${sent}`, printer);
    // Not after each: the last ones may not have been wanted any more.
    await tellIfAllOut();
  }
  return { failure, doubt };
}

const isTired = ({ job }: Document) => job.retries + 1 >= PRINT_QUEUE_MAX_RETRIES;

/** Whether the document is still wanted as it was made, or the one to print instead. */
type TicketReview = (
  ticket: TicketOnPaper | undefined,
  madeAt: string,
) => Promise<boolean | Uint8Array>;

let reviewTicket: TicketReview = async () => true;

/** The kitchen's way to say what of a ticket's paper is still of use once it has waited. */
export function setTicketReview(review: TicketReview): void {
  reviewTicket = review;
}

/** null for what has gone meanwhile, is in other hands, can't be read, or isn't wanted any more. */
async function sendAgain({ id, job, madeAt, station }: PlacedPrint): Promise<SendResult | null> {
  if (taken.has(id)) return null;
  taken.add(id);
  const review =
    job.kind !== "kitchen" ||
    (await reviewTicket(job.ticket, madeAt).catch(noteFailure("look at a waiting ticket", true)));
  const stored = review ? await loadPayload(id) : new Uint8Array();
  const bytes = review instanceof Uint8Array ? review : stored;
  if (stored.length > 0) return send(station.target, bytes, { id, job });
  if (!review) await forgetPrint(id);
  taken.delete(id);
  return null;
}

async function send(
  target: PrintTarget,
  bytes: Uint8Array,
  { id, job }: Document,
): Promise<SendResult> {
  const result = await printBytes(target, bytes);
  if (result.ok) printed.notify(id);
  else await noteFailedPrint(id, job);
  if (!result.ok || (await forgetPrint(id))) taken.delete(id);
  return result;
}
