import { tr } from "../../base/i18n/lookup";
import { readText } from "../../base/reading";
import { queueNoOf } from "../sales/ids";

/** What the kitchen makes for one order. */
export type KitchenTicket = {
  id: string;
  /** The sales number, or what the backend calls the order. */
  no: string;
  /** The sales number where nobody sits at a table. */
  table: string;
  mode: string;
  /** Its clock time, as hour and minute. */
  time: string;
  items: readonly KitchenItem[];
  status: TicketStatus;
  salesNum: string;
  /** The backend's id of the order, as far as its ticket says it. */
  orderId?: number;
  branchId: string;
  /** Changes with what is stored of it. */
  version: string;
};

export type KitchenItem = {
  name: string;
  qty: number;
  /** Of one unit, without extras; those stand in the note. */
  price?: number;
  note?: string;
  /** The id of the station that was to make it when it was sold. */
  station?: string;
};

/** In the order in which a ticket goes through them. It never goes back, whoever says so. */
export const TICKET_STATUSES = ["Baru", "Diproses", "Selesai", "Batal"] as const;
export type TicketStatus = (typeof TICKET_STATUSES)[number];

/** Whatever isn't known is new. */
export function readTicketStatus(value: unknown): TicketStatus {
  const text = readText(value).trim();
  return TICKET_STATUSES.find((status) => status === text) ?? "Baru";
}

export function statusesBefore(status: TicketStatus): readonly TicketStatus[] {
  return TICKET_STATUSES.slice(0, TICKET_STATUSES.indexOf(status));
}

/** What the cook's next tap makes of it; null when there is nothing left to do. */
export function nextStatusOf({ status }: KitchenTicket): "Diproses" | "Selesai" | null {
  if (status === "Baru") return "Diproses";
  return status === "Diproses" ? "Selesai" : null;
}

/** The number that guests know. */
export function shownNo({ no }: Pick<KitchenTicket, "no">): string {
  return queueNoOf(no) ?? no;
}

/** Where its guests sit; the empty text where they don't. */
export function tableOf(ticket: Pick<KitchenTicket, "table" | "no" | "salesNum">): string {
  const { table, no, salesNum } = ticket;
  return table === no || table === salesNum ? "" : table;
}

/** Hour and minute on the device's clocks; the empty text for what is no time. */
export function clockTimeOf(stamp: string): string {
  // Without a zone it is local time, once a T stands in the middle.
  const time = new Date(stamp.trim().replace(" ", "T"));
  if (Number.isNaN(time.getTime())) return "";
  return [time.getHours(), time.getMinutes()]
    .map((part) => String(part).padStart(2, "0"))
    .join(":");
}

const LATE_MINUTES = 30;
const DAY_MINUTES = 24 * 60;

/** How long guests have waited, in words, and whether that is too long. */
export function elapsedOf(
  { time, status }: Pick<KitchenTicket, "time" | "status">,
  now: number,
): { text: string; isLate: boolean } {
  const [, hour, minute] = /(\d{1,2}):(\d\d)/.exec(time) ?? [];
  const from = new Date(now).setHours(Number(hour), Number(minute), 0, 0);
  const minutes = Math.floor((now - from) / 60_000);
  if (!(minutes >= 0 && minutes < DAY_MINUTES)) return { text: "", isLate: false };
  const [hours, rest] = [Math.floor(minutes / 60), minutes % 60];
  const parts = [
    hours > 0 && `${hours} ${tr("tmr_u_hour")}`,
    (rest > 0 || hours === 0) && `${rest} ${tr("tmr_u_min")}`,
  ];
  return {
    text: parts.filter(Boolean).join(" "),
    isLate: minutes >= LATE_MINUTES && status !== "Selesai",
  };
}
