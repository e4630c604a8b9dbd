/**
 * Sends documents to the printers. Each printer has a queue of its own and prints its documents in
 * sequence, so a printer that is off delays only its own documents. A document is stored before it
 * is sent, and deleted once the printer has accepted it. So it can be printed twice if the app ends
 * in between, or if a printer prints it but reports an error.
 */

import { createProblemLog, logApp } from "../../base/appLog";
import { logAndReturn } from "../../base/failures";
import { tr } from "../../base/i18n/lookup";
import { uuidv7 } from "../../base/ids";
import { createListeners } from "../../base/listeners";
import { runInOrder } from "../../base/runInOrder";
import type { PrintJobDetails, QueuedTicket } from "./printJob";
import {
  countFailedPrintTry,
  deleteQueuedPrint,
  enqueuePrint,
  listQueuedPrints,
  loadDocument,
  PRINT_QUEUE_MAX_RETRIES,
  pendingPrintCount,
  type QueuedPrint,
} from "./printQueue";
import { findStationOfJob, type StationChoice } from "./stationChoice";
import {
  forgetRefusal,
  type PrintTarget,
  printBytes,
  printerKeyOf,
  type SendResult,
} from "./transport";

type Failure = Extract<SendResult, { ok: false }>;

type Document = Pick<QueuedPrint, "id" | "job">;

/**
 * The ids of documents that are being sent, or that were printed but couldn't be deleted. They must
 * not be sent again.
 */
const sendingIds = new Set<string>();

/**
 * Tries to print the queued documents of the same printer, and then the new one. If the new one
 * can't be printed now, it stays in the queue. `queuedId`: the id under which it was stored in the
 * queue; missing if that failed.
 */
export async function printInOrder(
  { target }: StationChoice,
  bytes: Uint8Array,
  job: PrintJobDetails,
): Promise<{ result: SendResult; queuedId?: string }> {
  forgetRefusal(target);
  const id = uuidv7();
  sendingIds.add(id);
  const queuedId = await enqueuePrint(bytes, job, id).catch(() => undefined);
  const result = await runInPrinterQueue(
    target,
    async () =>
      (await sendQueuedPrints(target)).failure ?? sendDocument(target, bytes, { id, job }),
  );
  if (result.ok) {
    void notifyIfQueueEmpty();
  } else {
    sendingIds.delete(id);
    retryLater();
  }
  return { result, queuedId };
}

/**
 * Queues a document for which there is no station yet. Returns its id. Rejects if the database
 * can't store it.
 */
export async function queueWithoutStation(
  bytes: Uint8Array,
  job: PrintJobDetails,
): Promise<string> {
  const id = await enqueuePrint(bytes, job);
  retryLater();
  return id;
}

const RETRY_MS = 20_000;

let isRetryScheduled = false;

function retryLater(): void {
  if (isRetryScheduled) return;
  isRetryScheduled = true;
  setTimeout(() => {
    isRetryScheduled = false;
    void drainPrintQueue();
  }, RETRY_MS);
}

const logFailures = createProblemLog("printer");

/**
 * Tries to send all queued documents, and repeats this every 20 seconds until the queue is empty.
 * Never rejects.
 */
export async function drainPrintQueue(): Promise<void> {
  const queued = await listPrintsWithStation();
  // Starts the timer before the documents are sent: one printer may take long, and the others
  // needn't wait for it.
  if ((await pendingPrintCount()) > 0) retryLater();
  const stations = new Map(queued.map(({ station }) => [printerKeyOf(station.target), station]));
  const troubles = await Promise.all(
    Array.from(stations.values(), async ({ target, name }) => {
      const failure = await runInPrinterQueue(target, async () => {
        const { failure, doubt } = await sendQueuedPrints(target);
        return failure ?? doubt;
      });
      return failure ? [`${name}: ${failure.detail ?? failure.reason}`] : [];
    }),
  );
  const detail = troubles.flat().join(", ");
  void logFailures(detail && tr("sync.failed"), detail);
}

/** The last failure of each printer. */
const failures = new Map<string, Failure>();

/**
 * Runs a task when the printer's earlier tasks have ended. If one of these fails in the meantime,
 * returns that failure without running the task, since another attempt could take long.
 */
function runInPrinterQueue<Result extends SendResult | null>(
  target: PrintTarget,
  task: () => Promise<Result>,
): Promise<Result | Failure> {
  const printer = printerKeyOf(target);
  const earlierFailure = failures.get(printer);
  return runInOrder(`documents for ${printer}`, async () => {
    const latest = failures.get(printer);
    if (latest && latest !== earlierFailure) return latest;
    const result = await task();
    if (result && !result.ok) failures.set(printer, result);
    return result;
  });
}

const printedListeners = createListeners<[id: string]>();

/** Calls the listener with the id of each document that a printer has accepted. */
export const onPrinted = printedListeners.subscribe;

const queueEmptyListeners = createListeners();

/** Calls the listener after a document was printed, if no other document is queued. */
export const onQueueEmpty = queueEmptyListeners.subscribe;

async function notifyIfQueueEmpty(): Promise<void> {
  if ((await pendingPrintCount()) === 0) queueEmptyListeners.notify();
}

type PrintWithStation = QueuedPrint & { station: StationChoice };

/**
 * The queued documents with their stations. Those without a station that could print them are left
 * out. The stations are read anew, because a printer may have a new address.
 */
async function listPrintsWithStation(): Promise<PrintWithStation[]> {
  const stations = new Map<string, Promise<StationChoice | null>>();
  const findStation = (job: PrintJobDetails) => {
    const key = JSON.stringify([job.station, job.name, job.kind]);
    const found = stations.get(key) ?? findStationOfJob(job).catch(() => null);
    stations.set(key, found);
    return found;
  };
  const prints: PrintWithStation[] = [];
  for (const queued of await listQueuedPrints()) {
    const station = await findStation(queued.job);
    if (station) prints.push({ ...queued, station });
  }
  return prints;
}

/**
 * Sends the queued documents of a printer. `failure`: the printer failed, and the rest wasn't sent.
 * `doubt`: the last document failed, and it has often failed before. So either the printer or the
 * document itself may be the reason.
 */
async function sendQueuedPrints(
  target: PrintTarget,
): Promise<Record<"failure" | "doubt", Failure | null>> {
  const printer = printerKeyOf(target);
  let rest = (await listPrintsWithStation()).filter(
    ({ station }) => printerKeyOf(station.target) === printer,
  );
  let failure: Failure | null = null;
  let doubt: Failure | null = null;
  let sent = 0;
  for (let next = rest.shift(); next && !failure; next = rest.shift()) {
    const result = await sendQueuedPrint(next);
    if (result?.ok) {
      sent += 1;
      doubt = null;
    } else if (result && (doubt || result.reason !== "send-failed" || !hasFailedOften(next))) {
      failure = result;
    } else if (result) {
      doubt = result;
      rest = [...rest.filter((each) => !hasFailedOften(each)), ...rest.filter(hasFailedOften)];
    }
  }
  if (sent > 0) {
    void logApp("INFO", "printer", `${tr("sync.sent")}: ${sent}`, printer);
    // Checks only now whether the queue is empty: the last documents may have been deleted
    // instead of printed.
    await notifyIfQueueEmpty();
  }
  return { failure, doubt };
}

const hasFailedOften = ({ job }: Document) => job.retries + 1 >= PRINT_QUEUE_MAX_RETRIES;

/**
 * Whether a queued kitchen ticket should still be printed. Returns bytes if another version of it
 * should be printed instead. `ticket`: undefined if the document doesn't say which ticket it is.
 */
type TicketReview = (
  ticket: QueuedTicket | undefined,
  madeAt: string,
) => Promise<boolean | Uint8Array>;

let reviewTicket: TicketReview = async () => true;

/** Registers the function that checks queued kitchen tickets before they are printed. */
export function setQueuedTicketReview(review: TicketReview): void {
  reviewTicket = review;
}

/**
 * Sends a queued document. Deletes it instead if it is a kitchen ticket that needn't be printed any
 * more. Returns null if nothing was sent: the document was deleted, is being sent already or can't
 * be read.
 */
async function sendQueuedPrint({
  id,
  job,
  madeAt,
  station,
}: PrintWithStation): Promise<SendResult | null> {
  if (sendingIds.has(id)) return null;
  sendingIds.add(id);
  const review =
    job.kind !== "kitchen" ||
    (await reviewTicket(job.ticket, madeAt).catch(logAndReturn("check a queued ticket", true)));
  const stored = review ? await loadDocument(id) : new Uint8Array();
  const bytes = review instanceof Uint8Array ? review : stored;
  if (stored.length > 0) return sendDocument(station.target, bytes, { id, job });
  if (!review) await deleteQueuedPrint(id);
  sendingIds.delete(id);
  return null;
}

async function sendDocument(
  target: PrintTarget,
  bytes: Uint8Array,
  { id, job }: Document,
): Promise<SendResult> {
  const result = await printBytes(target, bytes);
  if (result.ok) printedListeners.notify(id);
  else await countFailedPrintTry(id, job);
  if (!result.ok || (await deleteQueuedPrint(id))) sendingIds.delete(id);
  return result;
}
