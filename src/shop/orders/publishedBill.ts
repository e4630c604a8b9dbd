/**
 * Decides what the customer display shows: the bill that is being paid, else the one on the cashier
 * screen. A bill that was just paid or saved isn't shown any more.
 */

import { logAndReturn } from "../../base/failures";
import { isLoggedIn } from "../../session/session";
import { publishDisplayOrder } from "../displays/displayBus";
import { NO_TICKET } from "../displays/displayEvents";
import { toDisplayLines } from "../sales/saleForDisplay";
import { findOpenSale } from "../sales/storedSales";
import { amountDueFor, orderTotals } from "./billTotals";
import type { OpenBillStore } from "./createOpenBillStore";
import { activeLines, type CartLines } from "./lines";
import { getTillSettings } from "./tillSettings";

type BillBeingPaid = {
  salesNum: string;
  lines: CartLines;
  total: number;
  discount: number;
  due: number;
};

/** Waits this long after a change, so that several quick taps update the display once. */
const PUBLISH_AFTER_MS = 300;

let openBillStore: OpenBillStore | null = null;
let billBeingPaid: BillBeingPaid | null = null;
/**
 * The open bill's lines when it was paid or saved. While they stay the same, the display doesn't
 * show that bill.
 */
let hiddenLines: CartLines | null = null;
let timer: ReturnType<typeof setTimeout> | undefined;

/**
 * Shows the bill of the cashier screen on the customer display. Returns a function that ends this.
 */
export function showOpenBillOnDisplay(billStore: OpenBillStore): () => void {
  openBillStore = billStore;
  const stop = billStore.subscribe(publishSoon);
  // Updates the display immediately, because the bill may already have dishes.
  publishSoon();
  return () => {
    stop();
    if (openBillStore === billStore) openBillStore = null;
    publishSoon();
  };
}

/**
 * Shows a bill that is being paid on the customer display, in place of the open one. Returns a
 * function that ends this.
 */
export function showBillBeingPaidOnDisplay(bill: BillBeingPaid): () => void {
  billBeingPaid = bill;
  hiddenLines = null;
  publishSoon();
  return () => {
    if (billBeingPaid === bill) billBeingPaid = null;
    publishSoon();
  };
}

/**
 * Removes an order from the customer display. Call it when the order has been paid or saved. The
 * display shows the order again for its next payment, or if its dishes change. `salesNum`: the
 * order's number, by default that of the open bill.
 */
export function stopShowingOrder(salesNum = openBillStore?.get().salesNum): void {
  billBeingPaid = null;
  const bill = openBillStore?.get();
  hiddenLines = bill && bill.salesNum === salesNum ? bill.lines : null;
  publishSoon();
}

/** Sends the shown bill to the customer display again. Does nothing if no bill was sent before. */
export function resendShownBill(): void {
  if (timer !== undefined) publishSoon();
}

function publishSoon(): void {
  clearTimeout(timer);
  timer = setTimeout(
    () => {
      publish().catch(logAndReturn("send the open bill to customer displays"));
    },
    billBeingPaid || openBillStore ? PUBLISH_AFTER_MS : 0,
  );
}

async function publish(): Promise<void> {
  if (!isLoggedIn()) return;
  const ownTimer = timer;
  const isHidden = hiddenLines !== null && openBillStore?.get().lines === hiddenLines;
  const bill =
    billBeingPaid ?? (openBillStore && !isHidden ? await readOpenBill(openBillStore) : null);
  if (ownTimer !== timer) return;
  const lines = activeLines(bill?.lines ?? []);
  // Clears the display. It may still show the previous order, whose guest must not be asked to pay
  // again.
  if (!bill || lines.length === 0) return publishDisplayOrder(NO_TICKET, [], 0, "open");
  publishDisplayOrder(bill.salesNum || NO_TICKET, toDisplayLines(lines), bill.total, "open", bill);
}

async function readOpenBill(billStore: OpenBillStore): Promise<BillBeingPaid> {
  const bill = billStore.get();
  const { salesNum, lines } = bill;
  const sale = await findOpenSale(salesNum);
  const totals = orderTotals(bill, sale, getTillSettings());
  const { total, discountTotal, voucherAmt, ongkirCut } = totals;
  const discount = discountTotal + voucherAmt + ongkirCut;
  const due = amountDueFor(sale, bill, total);
  // `total` can be too low here: if a dish is voided after the first payment, the sale keeps the
  // service charge for it.
  const shownTotal = sale && due > 0 ? sale.paid + due : total;
  return { salesNum, lines, total: shownTotal, discount, due };
}
