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
import { getBranchId } from "../../session/binding";
import { withoutDiscount } from "./kitchenNote";
import { type KitchenItem, readTicketStatus, type TicketStatus } from "./ticket";

/** A ticket as the backend sends it. What it doesn't say is the empty text. */
export type PushedTicket = {
  id: string;
  no: string;
  salesNum: string;
  status: TicketStatus;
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
  return {
    id: textOf("ticketId") || (salesNum ? `kt-${salesNum}` : `kt-push-${no}`),
    no,
    salesNum,
    status: readTicketStatus(payload.status),
    content: {
      table: textOf("table", "tableNo"),
      mode: textOf("mode"),
      time: textOf("time"),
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
