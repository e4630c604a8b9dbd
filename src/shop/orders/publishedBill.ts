import { roundHalfUp } from "../../base/rounding";
import { publishDisplayOrder } from "../displays/displayBus";
import { NO_TICKET } from "../displays/displayEvents";
import { unitPrice } from "../sales/cartLine";
import { billTotals } from "./billTotals";
import { activeLines } from "./lines";
import type { OpenBill } from "./openBill";
import { getTillSettings } from "./tillSettings";

/** No tap waits for it, and a quick row of taps is shown once. */
const PUBLISH_AFTER_MS = 300;

/** Shows the guest what is rung up while it is. Gives the way to stop. */
export function publishWhileOpen(open: OpenBill): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const publish = () => {
    const bill = open.get();
    const lines = activeLines(bill.lines);
    // The order before it may have been saved, and its guest must not be asked to pay any more.
    if (lines.length === 0) return publishDisplayOrder(NO_TICKET, [], 0, "open");
    const items = lines.map((line) => ({
      name: line.name,
      qty: line.qty,
      price: roundHalfUp(unitPrice(line)),
    }));
    const { total } = billTotals(bill, getTillSettings());
    publishDisplayOrder(bill.salesNum || NO_TICKET, items, total, "open");
  };
  const schedule = () => {
    clearTimeout(timer);
    timer = setTimeout(publish, PUBLISH_AFTER_MS);
  };
  const stop = open.subscribe(schedule);
  // It may have been handed over with its lines.
  schedule();
  return () => {
    clearTimeout(timer);
    stop();
  };
}
