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

const KINDS = {
  receipt: { title: "prn_receipt_title", preview: "prn_preview_receipt" },
  kitchen: { title: "prn_kitchen_title", preview: "prn_preview_kitchen" },
  queue: { title: "prn_queue_title", preview: "prn_preview_queue" },
} as const satisfies Record<string, Record<"title" | "preview", TextKey>>;

let openPrinters: (() => void) | null = null;

/**
 * Registers the function that opens the printers screen. An alert offers it to users who print
 * without a printer.
 */
export function setPrinterScreenOpener(open: () => void): void {
  openPrinters = open;
}

type PrintOrder = {
  kind: keyof typeof KINDS;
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
  return print({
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
  return print({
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
  return print({
    kind: "queue",
    label: slip.queueNo,
    station: await defaultStation(),
    noStation: tr("prn_no_printer"),
    paper: slip,
    build: (paper) => buildQueueSlipBytes({ ...slip, ...paper }),
  });
}

async function print(order: PrintOrder): Promise<PrintResult> {
  const { kind, label = "", station, about, isQuiet } = order;
  if (!station && isQuiet) return { ok: false, reason: "no-printer" };
  const paper = {
    cols: order.paper.cols ?? station?.cols,
    cut: order.paper.cut ?? (await cutsPaper(station)),
  };
  const bytes = order.build(paper);
  const title = tr(KINDS[kind].title);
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
  const noteKept = (queuedId?: string) => (queuedId ? { queued: true as const, queuedId } : {});
  if (!station) {
    const queuedId = await queueWithoutStation(bytes, job).catch(() => undefined);
    alert(order.noStation, wayToPrinters());
    void logApp("WARN", "printer", title, "no-printer");
    return { ok: false, reason: "no-printer", ...noteKept(queuedId) };
  }

  const { result, queuedId } = await printInOrder(station, bytes, job);
  if (result.ok) return { ...result, printer: station.name };
  const { reason, detail = reason } = result;
  const kept = noteKept(queuedId);
  if (reason === "need-dev-client") {
    alert(fillPlaceholders(tr(KINDS[kind].preview), { n: bytes.length, p: station.name }));
  } else if (kept.queued) {
    alert(fillPlaceholders(tr("prn_send_fail"), { p: station.name, e: detail }));
  } else {
    alert(fillPlaceholders(tr("printers.testFail"), { x: station.name, e: detail }));
  }
  void logApp("WARN", "printer", title, `${station.name}: ${detail}`);
  return { ...result, ...kept };
}

function wayToPrinters(): AlertButton[] | undefined {
  if (!openPrinters) return undefined;
  return [
    { text: tr("cm_close"), style: "cancel" },
    { text: tr("title_printer"), onPress: openPrinters },
  ];
}
