import { getClockLead } from "../../backend/api/backendClock";
import {
  firstNonNull,
  isRecord,
  readCount,
  readId,
  readList,
  readRecord,
  readText,
  readWhole,
} from "../../base/reading";
import { dbNowInTz } from "../../base/time/format";
import { getBranchId } from "../../session/binding";
import { withoutDiscount } from "./kitchenNote";
import { findTicketTime, type KitchenItem, readTicketStatus, type TicketStatus } from "./ticket";

/**
 * A ticket that the backend has sent. `salesNum`: if the order has no sales number, this is the
 * backend's order id, or empty. The texts in `content` may be empty, too.
 */
export type PushedTicket = {
  id: string;
  no: string;
  salesNum: string;
  status: TicketStatus;
  /** When the kitchen got the dishes, in milliseconds since 1970. */
  askedAt: number;
  content: PushedContent;
};

/**
 * The part of a ticket that is stored as JSON. The number and the status have columns of their own.
 */
export type PushedContent = {
  table: string;
  mode: string;
  time: string;
  /**
   * Missing in a stored ticket if its dishes were sold on this device. They are then read from the
   * stored sale, which has more details.
   */
  items?: readonly KitchenItem[];
  orderId?: number;
  branchId: string;
};

/**
 * Reads a ticket that the backend has sent. Returns null if it has no number or no dishes.
 * `awayMs`: how old the ticket can be at most, because the device was offline for that time; 0 if
 * it was certainly sent just now. It counts as no older than that, whatever its own time says,
 * because the clocks of tills differ.
 */
export function normalizePushTicket(payload: unknown, awayMs = 0): PushedTicket | null {
  if (!isRecord(payload)) return null;
  const textOf = (...names: string[]) => readText(firstNonNull(payload, ...names)).trim();
  const salesNum = textOf("salesNum", "orderId");
  const no = textOf("ticketNo", "no", "ticket") || salesNum;
  const items = readList(payload.items).map(readRecord).flatMap(readItem);
  if (no === "" || items.length === 0) return null;
  const orderId = readId(payload.orderId);
  const time = textOf("time");
  // The ticket's time is compared with the backend's clock, because the tablet's clock may be hours
  // ahead.
  const lead = Math.round((getClockLead() ?? 0) / 60_000) * 60_000;
  const now = Date.now() - lead;
  const since = findTicketTime(time, now) || now;
  // An id that is made from the ticket's number also contains the day, because the numbers begin
  // anew each day.
  const day = dbNowInTz(new Date(since)).slice(0, 10);
  return {
    id: textOf("ticketId") || (salesNum ? `kt-${salesNum}` : `kt-push-${day}-${no}`),
    no,
    salesNum,
    status: readTicketStatus(payload.status),
    askedAt: Math.min(now, Math.max(since, now - awayMs)) + lead,
    content: {
      table: textOf("table", "tableNo"),
      mode: textOf("mode"),
      time,
      items,
      branchId: textOf("branchId") || getBranchId(),
      ...(orderId && { orderId }),
    },
  };
}

function readItem(item: Record<string, unknown>): KitchenItem[] {
  const name = readText(firstNonNull(item, "name", "menuName")).trim();
  const price = readCount(item.price);
  const note = withoutDiscount(readText(item.note));
  if (name === "") return [];
  return [
    {
      name,
      qty: Math.max(1, readWhole(item.qty)),
      ...(price && { price }),
      ...(note && { note }),
    },
  ];
}
