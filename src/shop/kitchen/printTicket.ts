import { getClockLead } from "../../backend/api/backendClock";
import { tr } from "../../base/i18n/lookup";
import { type PrintResult, printKitchenTicket } from "../printing/printDocument";
import { tillCodeOf } from "../sales/ids";
import { type KitchenMenu, stationOf } from "./kitchenMenu";
import { type KitchenTicket, shownMode, shownNo, tableOf } from "./ticket";

/** Prints a ticket on the printer of its station, which is "Dapur" or "Checker" (`stationOf`). */
export function printTicket(
  ticket: Omit<KitchenTicket, "since" | "version">,
  menu: KitchenMenu,
  options?: { isQuiet?: boolean },
): Promise<PrintResult> {
  const { id, salesNum, time, items } = ticket;
  const station = stationOf(ticket, menu);
  // The number is printed with the till's code, because another till may use the same number.
  const no = [tr("kit_ticket"), shownNo(ticket), tillCodeOf(ticket.no)].filter(Boolean).join(" ");
  const tableAndMode = { table: tableOf(ticket), mode: shownMode(ticket) };
  const content = { station, no, ...tableAndMode, time, items };
  return printKitchenTicket(station, content, {
    ...options,
    about: { id, salesNum, clockLead: getClockLead() },
  });
}
