import { tr } from "../../base/i18n/lookup";
import { readText } from "../../base/reading";
import { fmtTimeInTz } from "../../base/time/format";
import { instantOf } from "../../base/time/zone";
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
  /** When the kitchen was asked for it, in milliseconds; NaN where nobody knows. */
  since: number;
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
  /** It has come to its sale later, perhaps from another table. */
  hasJoined?: true;
};

/** In the order in which a ticket goes through them. It never goes back, whoever says so. */
const TICKET_STATUSES = ["Baru", "Diproses", "Selesai", "Batal"] as const;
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

/** What kind of order it is, in words. */
export const shownMode = ({ mode }: Pick<KitchenTicket, "mode">) => mode.replaceAll("_", " ");

/** Where its guests sit; the empty text where they don't. */
export function tableOf(ticket: Pick<KitchenTicket, "table" | "no" | "salesNum">): string {
  const { table, no, salesNum } = ticket;
  return table === no || table === salesNum ? "" : table;
}

const LATE_MINUTES = 30;
const HOUR_MINUTES = 60;
const DAY_MINUTES = 24 * HOUR_MINUTES;

/** When the merchant's clocks last stood at that time before the ticket was heard of; NaN for what is no time. */
export function sinceOf(time: string, heardAt: number): number {
  if (/^\d{4}-\d\d-\d\d/.test(time)) return instantOf(time);
  const minutesAt = (clock: string) => {
    const [, hour, minute] = /(\d{1,2}):(\d\d)/.exec(clock) ?? [];
    return Number(hour) * HOUR_MINUTES + Number(minute);
  };
  const ago = minutesAt(fmtTimeInTz(new Date(heardAt))) - minutesAt(time);
  const past = (ago + DAY_MINUTES) % DAY_MINUTES;
  // Clocks differ a little: what is just ahead is now, and not yesterday.
  return heardAt - (past > DAY_MINUTES - HOUR_MINUTES ? 0 : past) * 60_000;
}

/** How long guests have waited, in words, and whether that is too long. */
export function elapsedOf(
  { since, status }: Pick<KitchenTicket, "since" | "status">,
  now: number,
): { text: string; isLate: boolean } {
  // The screen's clock stands still between its ticks.
  const minutes = Math.max(0, Math.floor((now - since) / 60_000));
  if (Number.isNaN(minutes)) return { text: "", isLate: false };
  const [hours, rest] = [Math.floor(minutes / HOUR_MINUTES), minutes % HOUR_MINUTES];
  // After a day, nobody counts minutes.
  const hasMinutes = hours === 0 || (rest > 0 && hours < 24);
  const parts = [
    hours > 0 && `${hours} ${tr("tmr_u_hour")}`,
    hasMinutes && `${rest} ${tr("tmr_u_min")}`,
  ];
  return {
    text: parts.filter(Boolean).join(" "),
    isLate: minutes >= LATE_MINUTES && status !== "Selesai",
  };
}
