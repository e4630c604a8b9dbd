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
import { type KitchenItem, readTicketStatus, sinceOf, type TicketStatus } from "./ticket";

/** A ticket as the backend sends it. What it doesn't say is the empty text. */
export type PushedTicket = {
  id: string;
  no: string;
  salesNum: string;
  status: TicketStatus;
  /** When its dishes were asked of the kitchen, in milliseconds. */
  askedAt: number;
  content: PushedContent;
};

/** What is stored of it, beside its number and status. */
export type PushedContent = {
  table: string;
  mode: string;
  time: string;
  /** Absent where the device has sold the dishes itself and knows them better. */
  items?: readonly KitchenItem[];
  orderId?: number;
  branchId: string;
};

/**
 * null for a message without a number or without dishes. What the device hears at once is asked now, whatever the
 * ticket's time says: tills' clocks differ, and so do zones. That counts only for what may have waited, `awayMs` at most.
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
  // The ticket's time is by the backend's clock, and the tablet's may be hours ahead.
  const lead = Math.round((getClockLead() ?? 0) / 60_000) * 60_000;
  const now = Date.now() - lead;
  const since = sinceOf(time, now) || now;
  // Tomorrow's number 12 is another order.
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
    { name, qty: Math.max(1, readWhole(item.qty)), ...(price && { price }), ...(note && { note }) },
  ];
}
