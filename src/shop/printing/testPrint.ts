/** Builds and sends the test print of a station. */

import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { tr } from "../../base/i18n/lookup";
import { rp } from "../../base/money/format";
import { getTerminal } from "../../session/binding";
import { toHex } from "./bytes";
import { buildKitchenTicketBytes, buildQueueSlipBytes, buildReceiptBytes } from "./documents";
import { drainPrintQueue } from "./sendPrints";
import { type PrinterStation, roleLabel } from "./station";
import { canSendTo, forgetRefusal, type PrintTarget, printBytes } from "./transport";

const DISH = { name: "Nasi Goreng Kampung", qty: 1, price: 45_000 };
const DRINK = { name: "Es Teh Manis", qty: 2, price: 8_000 };
const QUEUE_NO = "A-001";
const TOTAL = 64_050;

const MAX_HEX_DIGITS = 240;

export function buildTestDocument(station: PrinterStation): Uint8Array {
  const { name, role, conn, cpl, autocut } = station;
  const paper = { cols: cpl, cut: autocut };
  const shop = getTerminal().branchName.trim() || "TAMBORU";
  const title = titleOf(station);
  if (role === "Label") return buildQueueSlipBytes({ ...paper, queueNo: QUEUE_NO, branch: shop });
  if (role === "Dapur" || role === "Checker") {
    return buildKitchenTicketBytes({ ...paper, station: name, no: title, items: [DISH, DRINK] });
  }
  return buildReceiptBytes({
    ...paper,
    shop,
    addr: title,
    trx: `${roleLabel(role)} - ${conn} - ${columnsOf(station)}`,
    items: [DISH, DRINK],
    subtotal: 61_000,
    service: 3_050,
    total: TOTAL,
    method: tr("pay_tab_cash"),
  });
}

export type TestPreview = { name: string; text: string; hex: string };

/**
 * What the printers screen shows of a test print: its text and its first bytes. It is shown even if
 * the printer prints nothing.
 */
export function createTestPreview(
  station: PrinterStation,
  target: PrintTarget,
  bytes: Uint8Array,
): TestPreview {
  const hint = canSendTo(target) ? "" : tr("printers.detectedHint");
  return {
    name: station.name,
    text: previewText(station, hint),
    hex: `${toHex(bytes).slice(0, MAX_HEX_DIGITS)}...`,
  };
}

export function previewText(station: PrinterStation, hint = ""): string {
  const { role, conn, address, cpl, autocut } = station;
  const rule = "-".repeat(cpl);
  const dishes = [DISH, DRINK].map(({ name, qty }) => `${qty}x ${name}`);
  const content = {
    Kasir: [...dishes, rule, `${tr("c_total")} ${rp(TOTAL)}`],
    Dapur: [...dishes, rule],
    Checker: [...dishes, rule],
    Label: ["ANTREAN", QUEUE_NO],
  };
  return [
    titleOf(station),
    [roleLabel(role), conn, address].filter(Boolean).join(" - "),
    `${columnsOf(station)} - ${tr(autocut ? "printers.receiptCut" : "printers.receiptNoCut")}`,
    rule,
    ...(content[role] ?? content.Kasir),
    ...(hint ? [hint] : []),
  ].join("\n");
}

const titleOf = ({ name }: PrinterStation) => `${tr("printers.receiptTest")} - ${name}`;

const columnsOf = ({ cpl }: PrinterStation) =>
  fillPlaceholders(tr("printers.receiptCols"), { n: cpl });

type TestOutcome = { isSent: boolean; message: string };

/** Sends a test print. If it works, the queued documents are sent, too. */
export async function sendTestPrint(
  { name }: PrinterStation,
  target: PrintTarget,
  bytes: Uint8Array,
): Promise<TestOutcome> {
  forgetRefusal(target);
  const result = await printBytes(target, bytes);
  if (result.ok) {
    void drainPrintQueue();
    return {
      isSent: true,
      message: fillPlaceholders(tr("printers.testOk"), { x: name, n: result.bytes }),
    };
  }
  const { reason, detail = reason } = result;
  const message =
    reason === "need-dev-client"
      ? fillPlaceholders(tr("printers.testPreview"), { x: name, n: bytes.length })
      : fillPlaceholders(tr("printers.testFail"), { x: name, e: detail });
  return { isSent: false, message };
}
