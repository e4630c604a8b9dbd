import { type AlertButton, appAlert } from "../../base/alerts";
import { logApp } from "../../base/appLog";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { type TextKey, tr } from "../../base/i18n/lookup";
import { cutsPaper } from "./autocut";
import {
  buildKitchenTicketBytes,
  buildQueueSlipBytes,
  buildReceiptBytes,
  type KitchenTicketPrint,
  type PaperOptions,
  type QueueSlipData,
  type ReceiptPrintData,
} from "./documents";
import type { PrintJobDetails, QueuedTicket } from "./printJob";
import { printInOrder, queueWithoutStation } from "./sendPrints";
import {
  defaultStation,
  kitchenStation,
  resolveDrainTarget,
  type StationChoice,
  stationByKey,
} from "./stationChoice";
import type { PrintFailure } from "./transport";

/**
 * The result of printing. `queued`: the document wasn't printed yet, but was stored and will be
 * tried again. `queuedId`: its id in the print queue.
 */
export type PrintResult =
  | { ok: true; bytes: number; printer: string }
  | {
      ok: false;
      reason: PrintFailure | "no-printer";
      detail?: string;
      queued?: true;
      queuedId?: string;
    };

const KIND_TEXTS = {
  receipt: { title: "prn_receipt_title", preview: "prn_preview_receipt" },
  kitchen: { title: "prn_kitchen_title", preview: "prn_preview_kitchen" },
  queue: { title: "prn_queue_title", preview: "prn_preview_queue" },
} as const satisfies Record<string, Record<"title" | "preview", TextKey>>;

let openPrintersScreen: (() => void) | null = null;

/**
 * Registers the function that opens the printers screen. An alert offers it to users who print
 * without a printer.
 */
export function setPrinterScreenOpener(open: () => void): void {
  openPrintersScreen = open;
}

type PrintTask = {
  kind: keyof typeof KIND_TEXTS;
  label?: string;
  station: StationChoice | null;
  /** The message for the user if there is no station. */
  noStation: string;
  /** The paper settings of the document itself. They take precedence over the station's. */
  paper: PaperOptions;
  build: (paper: PaperOptions) => Uint8Array;
  about?: (paper: PaperOptions) => QueuedTicket;
  isQuiet?: boolean;
};

export async function printReceiptData(
  receipt: ReceiptPrintData,
  { stationId }: { stationId?: string } = {},
): Promise<PrintResult> {
  const chosen = stationId === undefined ? null : await stationByKey(stationId);
  return printOrQueue({
    kind: "receipt",
    label: receipt.trx,
    station: chosen ?? (await defaultStation()),
    noStation: tr("prn_no_printer"),
    paper: receipt,
    build: (paper) => buildReceiptBytes({ ...receipt, ...paper }),
  });
}

/**
 * Prints a kitchen ticket. `stationKey`: the station, such as "Dapur". `isQuiet`: the app prints it
 * by itself. Then no alert is shown, another kitchen printer is used if the station has none, and
 * without any the ticket isn't queued. `about`: which ticket it is, so that its dishes can be
 * updated if it is printed later.
 */
export async function printKitchenTicket(
  stationKey: string,
  ticket: KitchenTicketPrint,
  { isQuiet, about }: { isQuiet?: boolean; about?: Omit<QueuedTicket, "content"> } = {},
): Promise<PrintResult> {
  const contentFor = (paper: PaperOptions) => ({ ...ticket, ...paper, station: stationKey });
  return printOrQueue({
    isQuiet,
    about: about && ((paper) => ({ ...about, content: contentFor(paper) })),
    kind: "kitchen",
    label: ticket.no,
    station:
      (await kitchenStation(stationKey)) ??
      (isQuiet ? await resolveDrainTarget({ name: "", kind: "kitchen" }) : null),
    noStation: fillPlaceholders(tr("prn_kitchen_no_station"), { s: stationKey }),
    paper: ticket,
    build: (paper) => buildKitchenTicketBytes(contentFor(paper)),
  });
}

export async function printQueueSlip(slip: QueueSlipData): Promise<PrintResult> {
  return printOrQueue({
    kind: "queue",
    label: slip.queueNo,
    station: await defaultStation(),
    noStation: tr("prn_no_printer"),
    paper: slip,
    build: (paper) => buildQueueSlipBytes({ ...slip, ...paper }),
  });
}

async function printOrQueue(task: PrintTask): Promise<PrintResult> {
  const { kind, label = "", station, about, isQuiet } = task;
  if (!station && isQuiet) return { ok: false, reason: "no-printer" };
  const paper = {
    cols: task.paper.cols ?? station?.cols,
    cut: task.paper.cut ?? (await cutsPaper(station)),
  };
  const bytes = task.build(paper);
  const title = tr(KIND_TEXTS[kind].title);
  const alert = (text: string, buttons?: AlertButton[]) => {
    if (!isQuiet) appAlert(title, text, buttons);
  };
  const job: PrintJobDetails = {
    station: station?.id ?? "",
    name: station?.name ?? "",
    kind,
    label,
    ticket: about?.(paper),
    retries: 0,
  };
  const toQueueFields = (queuedId?: string) =>
    queuedId ? { queued: true as const, queuedId } : {};
  if (!station) {
    const queuedId = await queueWithoutStation(bytes, job).catch(() => undefined);
    alert(task.noStation, createAlertButtons());
    void logApp("WARN", "printer", title, "no-printer");
    return { ok: false, reason: "no-printer", ...toQueueFields(queuedId) };
  }

  const { result, queuedId } = await printInOrder(station, bytes, job);
  if (result.ok) return { ...result, printer: station.name };
  const { reason, detail = reason } = result;
  const queueFields = toQueueFields(queuedId);
  if (reason === "need-dev-client") {
    alert(fillPlaceholders(tr(KIND_TEXTS[kind].preview), { n: bytes.length, p: station.name }));
  } else if (queueFields.queued) {
    alert(fillPlaceholders(tr("prn_send_fail"), { p: station.name, e: detail }));
  } else {
    alert(fillPlaceholders(tr("printers.testFail"), { x: station.name, e: detail }));
  }
  void logApp("WARN", "printer", title, `${station.name}: ${detail}`);
  return { ...result, ...queueFields };
}

function createAlertButtons(): AlertButton[] | undefined {
  if (!openPrintersScreen) return undefined;
  return [
    { text: tr("cm_close"), style: "cancel" },
    { text: tr("title_printer"), onPress: openPrintersScreen },
  ];
}
