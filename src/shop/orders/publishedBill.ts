import { noteFailure } from "../../base/failures";
import { isLoggedIn } from "../../session/session";
import { publishDisplayOrder } from "../displays/displayBus";
import { NO_TICKET } from "../displays/displayEvents";
import { shownLines } from "../sales/shownSale";
import { findOpenSale } from "../sales/storedSales";
import { orderTotals, stillOwed } from "./billTotals";
import type { OpenBill } from "./createOpenBill";
import { activeLines, type CartLines } from "./lines";
import { getTillSettings } from "./tillSettings";

/** What the guest is shown: the sum that a payment asks for, and else what is rung up. */

type AskedBill = {
  salesNum: string;
  lines: CartLines;
  total: number;
  discount: number;
  due: number;
};

/** No tap waits for it, and a quick row of taps is shown once. */
const PUBLISH_AFTER_MS = 300;

let rungUp: OpenBill | null = null;
let asked: AskedBill | null = null;
/** The dishes of the bill on which a guest has paid: what others owe of it isn't asked of that guest. */
let thankedFor: CartLines | null = null;
let timer: ReturnType<typeof setTimeout> | undefined;

/** Shows the guest what is rung up while it is. Gives the way to stop. */
export function publishWhileOpen(open: OpenBill): () => void {
  rungUp = open;
  const stop = open.subscribe(publishSoon);
  // It may have been handed over with its lines.
  publishSoon();
  return () => {
    stop();
    if (rungUp === open) rungUp = null;
    publishSoon();
  };
}

/** Shows the guest what a payment asks for, whatever is rung up. Gives the way to stop. */
export function publishWhileAsked(bill: AskedBill): () => void {
  asked = bill;
  thankedFor = null;
  publishSoon();
  return () => {
    if (asked === bill) asked = null;
    publishSoon();
  };
}

/**
 * To be called once a payment is booked, or an order saved for later; without a number, the one that is rung up. A guest
 * who has paid is thanked as long as the display does so: the bill is shown again with its next payment, or with other
 * dishes.
 */
export function stopAsking(salesNum = rungUp?.get().salesNum): void {
  asked = null;
  const bill = rungUp?.get();
  thankedFor = bill && bill.salesNum === salesNum ? bill.lines : null;
  publishSoon();
}

/** Shows it once more, where anything was shown before. */
export function publishAgain(): void {
  if (timer !== undefined) publishSoon();
}

function publishSoon(): void {
  clearTimeout(timer);
  timer = setTimeout(
    () => {
      publish().catch(noteFailure("show the guest what is rung up"));
    },
    asked || rungUp ? PUBLISH_AFTER_MS : 0,
  );
}

async function publish(): Promise<void> {
  if (!isLoggedIn()) return;
  const own = timer;
  const isThanked = thankedFor !== null && rungUp?.get().lines === thankedFor;
  const bill = asked ?? (rungUp && !isThanked ? await readRungUp(rungUp) : null);
  if (own !== timer) return;
  const lines = activeLines(bill?.lines ?? []);
  // The order before it may have been saved, and its guest must not be asked to pay any more.
  if (!bill || lines.length === 0) return publishDisplayOrder(NO_TICKET, [], 0, "open");
  publishDisplayOrder(bill.salesNum || NO_TICKET, shownLines(lines), bill.total, "open", bill);
}

async function readRungUp(open: OpenBill): Promise<AskedBill> {
  const bill = open.get();
  const { salesNum, lines } = bill;
  const sale = await findOpenSale(salesNum);
  const totals = orderTotals(bill, sale, getTillSettings());
  const { total, discountTotal, voucherAmt, ongkirCut } = totals;
  const discount = discountTotal + voucherAmt + ongkirCut;
  const due = stillOwed(sale, bill, total);
  // A dish that is voided after the first share leaves its service charge on the sale.
  const shownTotal = sale && due > 0 ? sale.paid + due : total;
  return { salesNum, lines, total: shownTotal, discount, due };
}
