import { appAlert } from "../../base/alerts";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { tr } from "../../base/i18n/lookup";
import { resolveEffectiveTag } from "../../session/device/deviceTag";
import { isViewOnlyTag } from "../../session/device/terminalTag";
import type { KitchenTicketPrint, QueueSlipData, ReceiptPrintData } from "./documents";
import {
  type PrintResult,
  printKitchenTicket,
  printQueueSlip,
  printReceiptData,
} from "./printDocument";
import { defaultStation } from "./stationChoice";
import { openCashDrawer } from "./transport";

type PrintRequest = {
  /** The terminal's tag, which says what it is used for. By default that of this terminal. */
  tag?: string;
  receipt?: ReceiptPrintData;
  ticket?: KitchenTicketPrint;
  queue?: QueueSlipData;
  /**
   * The station that should print the document. For a receipt, its id or name; for a kitchen
   * ticket, its id or a word such as "dapur". Queue slips ignore it.
   */
  station?: string;
};

const refuse = (detail: string): PrintResult => ({ ok: false, reason: "send-failed", detail });

/**
 * Prints one of the given documents. Which one depends on what the terminal is used for (`tag`): a
 * kitchen prefers the ticket, a till the receipt. Customer displays and queue boards never print a
 * receipt.
 */
export async function printForTag(request: PrintRequest): Promise<PrintResult> {
  const { receipt, ticket, queue, station } = request;
  const tag = resolveEffectiveTag(request.tag);
  // Customer displays and queue boards face the guests, who mustn't see the prices of other
  // guests' orders.
  const isView = isViewOnlyTag(tag);
  if (receipt && !isView && !(tag === "dapur" && ticket)) {
    return printReceiptData(receipt, { stationId: station });
  }
  if (ticket) return printKitchenTicket(station ?? ticket.station, ticket);
  if (queue) return printQueueSlip(queue);
  if (!isView) return refuse("printForTag: tanpa payload");
  appAlert(tr("hist_deny_title"), tr("kit_print_fail"));
  return refuse("printForTag: tag view menolak struk ber-harga");
}

/**
 * Whether a terminal with this tag prints kitchen tickets or receipts. Without `tag`, that of this
 * terminal counts.
 */
export function variantForTag(tag?: string): "kitchen" | "receipt" {
  const effective = resolveEffectiveTag(tag);
  return effective === "dapur" || isViewOnlyTag(effective) ? "kitchen" : "receipt";
}

/**
 * Opens the cash drawer of the receipt printer. Returns false if that failed or there is no
 * printer.
 */
export async function openDefaultDrawer(): Promise<boolean> {
  const station = await defaultStation();
  return station ? openCashDrawer(station.target) : false;
}

/** Prints nothing, but shows the name of the printer. Kept for older callers. */
export function printReceipt(printerName = "Printer Kasir"): void {
  appAlert(tr("prn_receipt_title"), fillPlaceholders(tr("prn_receipt_compat"), { p: printerName }));
}
