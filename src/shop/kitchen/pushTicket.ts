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
import {
  askedAtOf,
  type KitchenItem,
  readTicketStatus,
  sinceOf,
  type TicketStatus,
} from "./ticket";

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

/** null for a message without a number or without dishes. */
export function normalizePushTicket(payload: unknown): PushedTicket | null {
  if (!isRecord(payload)) return null;
  const textOf = (...names: string[]) => readText(firstNonNull(payload, ...names)).trim();
  const salesNum = textOf("salesNum", "orderId");
  const no = textOf("ticketNo", "no", "ticket") || salesNum;
  const items = readList(payload.items).map(readRecord).flatMap(readItem);
  if (no === "" || items.length === 0) return null;
  const orderId = readId(payload.orderId);
  const time = textOf("time");
  // The ticket's time is by the backend's clock. By that of a tablet that is hours ahead, each would be old.
  const lead = Math.round(getClockLead() / 60_000) * 60_000;
  const now = Date.now() - lead;
  // Tomorrow's number 12 is another order.
  const day = dbNowInTz(new Date(sinceOf(time, now) || now)).slice(0, 10);
  return {
    id: textOf("ticketId") || (salesNum ? `kt-${salesNum}` : `kt-push-${day}-${no}`),
    no,
    salesNum,
    status: readTicketStatus(payload.status),
    askedAt: askedAtOf(time, [salesNum, no], now) + lead,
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
