import { appAlert } from "../../base/alerts";
import { fill } from "../../base/i18n/fill";
import { tr } from "../../base/i18n/lookup";
import { resolveEffectiveTag } from "../../session/device/effectiveTag";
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
  /** What the terminal is for; without it, the signed-in terminal's counts. */
  tag?: string;
  receipt?: ReceiptPrintData;
  ticket?: KitchenTicketPrint;
  queue?: QueueSlipData;
  /** A station's id, name or kind. */
  station?: string;
};

const refuse = (detail: string): PrintResult => ({ ok: false, reason: "send-failed", detail });

/** Prints one of the documents: that which a terminal of this kind is there for. */
export async function printForTag(request: PrintRequest): Promise<PrintResult> {
  const { receipt, ticket, queue, station } = request;
  const tag = resolveEffectiveTag(request.tag);
  // Guests stand before these devices, and prices of others are none of their business.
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

export function variantForTag(tag?: string): "kitchen" | "receipt" {
  const effective = resolveEffectiveTag(tag);
  return effective === "dapur" || isViewOnlyTag(effective) ? "kitchen" : "receipt";
}

/** That of the station which prints the receipts. */
export async function openDefaultDrawer(): Promise<boolean> {
  const station = await defaultStation();
  return station ? openCashDrawer(station.target) : false;
}

/** For older callers. It prints nothing, but tells where to. */
export function printReceipt(printerName = "Printer Kasir"): void {
  appAlert(tr("prn_receipt_title"), fill(tr("prn_receipt_compat"), { p: printerName }));
}
