import { tr } from "../../base/i18n/lookup";
import { readText } from "../../base/reading";
import { fmtTimeInTz } from "../../base/time/format";
import { parseStoredTime } from "../../base/time/zone";
import { queueNoOf } from "../sales/ids";

/** Dishes of one order that the kitchen has to make. An order can have several tickets. */
export type KitchenTicket = {
  id: string;
  /** The sales number, or the backend's number of the order. */
  no: string;
  /** The table number. For guests without a table, this is the sales number, or else `no`. */
  table: string;
  mode: string;
  /** The time that the ticket shows, such as "10:05". */
  time: string;
  /** When the kitchen got these dishes, in milliseconds since 1970; NaN if that isn't known. */
  since: number;
  items: readonly KitchenItem[];
  status: TicketStatus;
  salesNum: string;
  /** The backend's id of the order, if the backend has sent it with this ticket. */
  orderId?: number;
  branchId: string;
  /** Changes when the stored ticket or its sale changes. Empty if the ticket was loaded alone. */
  version: string;
};

export type KitchenItem = {
  name: string;
  qty: number;
  /** The price of one piece, without extras. */
  price?: number;
  note?: string;
  /**
   * The id of the dish's station. For a custom item, the cashier has chosen it; for any other dish,
   * it is that of the menu. Missing if the dish has no station, and for dishes that the backend has
   * sent.
   */
  station?: string;
  /** True if the dish was moved to its sale, or was added or changed after the sale had begun. */
  hasJoined?: true;
};

/**
 * The statuses in their sequence: new, cooking, served, void. A ticket may skip some. It never goes
 * back to an earlier one, except if the backend refuses a status.
 */
const TICKET_STATUSES = ["Baru", "Diproses", "Selesai", "Batal"] as const;
export type TicketStatus = (typeof TICKET_STATUSES)[number];

/** An unknown status counts as new. */
export function readTicketStatus(value: unknown): TicketStatus {
  const text = readText(value).trim();
  return TICKET_STATUSES.find((status) => status === text) ?? "Baru";
}

export function statusesBefore(status: TicketStatus): readonly TicketStatus[] {
  return TICKET_STATUSES.slice(0, TICKET_STATUSES.indexOf(status));
}

/** The status that the ticket gets with the cook's next tap; null if it is served or void. */
export function nextStatusOf({ status }: KitchenTicket): "Diproses" | "Selesai" | null {
  if (status === "Baru") return "Diproses";
  return status === "Diproses" ? "Selesai" : null;
}

/** The number that guests see, such as "0012". */
export function shownNo({ no }: Pick<KitchenTicket, "no">): string {
  return queueNoOf(no) ?? no;
}

/** The sales mode as it is shown: "DINE IN" for "DINE_IN". */
export const shownMode = ({ mode }: Pick<KitchenTicket, "mode">) => mode.replaceAll("_", " ");

/** The number of the guests' table; empty if they don't have one. */
export function tableOf(ticket: Pick<KitchenTicket, "table" | "no" | "salesNum">): string {
  const { table, no, salesNum } = ticket;
  return table === no || table === salesNum ? "" : table;
}

const LATE_MINUTES = 30;
const HOUR_MINUTES = 60;
const DAY_MINUTES = 24 * HOUR_MINUTES;

/**
 * Finds the moment when the kitchen got a ticket. `time`: the ticket's time. If it has no date
 * ("23:50"), it is the last such time before `receivedAt`, by the branch's clock; or `receivedAt`
 * itself, if the ticket's time is less than an hour later. Returns NaN if the text isn't a time.
 */
export function findTicketTime(time: string, receivedAt: number): number {
  if (/^\d{4}-\d\d-\d\d/.test(time)) return parseStoredTime(time);
  const minutesAt = (clock: string) => {
    const [, hour, minute] = /(\d{1,2}):(\d\d)/.exec(clock) ?? [];
    return Number(hour) * HOUR_MINUTES + Number(minute);
  };
  const minutesSince = minutesAt(fmtTimeInTz(new Date(receivedAt))) - minutesAt(time);
  const minutesAgo = (minutesSince + DAY_MINUTES) % DAY_MINUTES;
  // Clocks differ a little. So a time that is less than an hour ahead means now, not yesterday.
  return receivedAt - (minutesAgo > DAY_MINUTES - HOUR_MINUTES ? 0 : minutesAgo) * 60_000;
}

/**
 * How long ago the kitchen got the ticket, as a text, and whether its guests have waited too long.
 * The text is empty if the time isn't known.
 */
export function elapsedOf(
  { since, status }: Pick<KitchenTicket, "since" | "status">,
  now: number,
): { text: string; isLate: boolean } {
  // `now` can be earlier than `since`, because the screen updates its clock only now and then.
  const minutes = Math.max(0, Math.floor((now - since) / 60_000));
  if (Number.isNaN(minutes)) return { text: "", isLate: false };
  const [hours, rest] = [Math.floor(minutes / HOUR_MINUTES), minutes % HOUR_MINUTES];
  // After a day, minutes are left out.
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
