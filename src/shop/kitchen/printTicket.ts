import { getClockLead } from "../../backend/api/backendClock";
import { tr } from "../../base/i18n/lookup";
import { type PrintResult, printKitchenTicket } from "../printing/printDocument";
import { tillOf } from "../sales/ids";
import { type KitchenMenu, stationOf } from "./kitchenMenu";
import { type KitchenTicket, shownMode, shownNo, tableOf } from "./ticket";

/** On the printer of the station where the ticket is made. */
export function printTicket(
  ticket: Omit<KitchenTicket, "since" | "version">,
  menu: KitchenMenu,
  options?: { isQuiet?: boolean },
): Promise<PrintResult> {
  const { id, salesNum, time, items } = ticket;
  const station = stationOf(ticket, menu);
  // Always with its till: another one may come to the same number once the paper is out.
  const no = [tr("kit_ticket"), shownNo(ticket), tillOf(ticket.no)].filter(Boolean).join(" ");
  const place = { table: tableOf(ticket), mode: shownMode(ticket) };
  const content = { station, no, ...place, time, items };
  return printKitchenTicket(station, content, {
    ...options,
    about: { id, salesNum, clockLead: getClockLead() },
  });
}
