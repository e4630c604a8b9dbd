import { tr } from "../../base/i18n/lookup";
import { type PrintResult, printKitchenTicket } from "../printing/printDocument";
import { type KitchenMenu, stationOf } from "./kitchenMenu";
import { type KitchenTicket, shownNo } from "./ticket";

/** On the printer of the station where the ticket is made. */
export function printTicket(
  ticket: Omit<KitchenTicket, "version">,
  menu: KitchenMenu,
  options?: { isQuiet?: boolean },
): Promise<PrintResult> {
  const { mode, time, items, table } = ticket;
  const station = stationOf(ticket, menu);
  const no = `${tr("kit_ticket")} ${shownNo(ticket)}`;
  // A number in its place would be taken for one.
  const hasTable = table !== ticket.no && table !== ticket.salesNum;
  const content = { station, no, ...(hasTable && { table }), mode, time, items };
  return printKitchenTicket(station, content, options);
}
