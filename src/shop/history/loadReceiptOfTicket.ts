import { withoutEmptyFields } from "../../base/withoutEmptyFields";
import { type KitchenMenu, ticketTotal, unitPriceOf } from "../kitchen/kitchenMenu";
import { type KitchenTicket, tableOf } from "../kitchen/ticket";
import type { ReceiptParams } from "../orders/params";
import { modeLabel } from "./historyTxn";
import { reprintParams } from "./reprint";
import { loadStoredSale } from "./storedHistory";

/**
 * Creates the receipt for a kitchen ticket: the receipt of the ticket's sale. If that sale isn't
 * stored on this device or has no dishes, the receipt lists the ticket's own dishes. Returns null
 * if the sale is void.
 */
export async function loadReceiptOfTicket(
  ticket: KitchenTicket,
  menu: KitchenMenu,
): Promise<ReceiptParams | null> {
  const { no, salesNum, mode, items } = ticket;
  const sale = await loadStoredSale(salesNum || no).catch(() => null);
  if (sale?.status === "Void") return null;
  if (sale && sale.items.length > 0) return reprintParams(sale);
  return {
    no,
    discount: 0,
    total: ticketTotal(ticket, menu),
    ...withoutEmptyFields({ mode: mode && modeLabel(mode), table: tableOf(ticket) }),
    items: items.map((item) => {
      const { name, qty, note } = item;
      return { id: name, name, qty, basePrice: unitPriceOf(item, menu), ...(note && { note }) };
    }),
  };
}
