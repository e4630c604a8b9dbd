import { appAlert } from "../../base/alerts";
import { fill } from "../../base/i18n/fill";
import { tr } from "../../base/i18n/lookup";
import type { Bill } from "../../shop/orders/bill";
import type { SavedBillEntry } from "../../shop/orders/savedBills";
import { loadCollected, tellCashBack } from "../../shop/payment/collected";
import { deleteOrder, findStoredOrder } from "../../shop/payment/deleteOrder";
import { joinTexts } from "../../ui/joinTexts";

/** Names the order that is about to go, and the cash that goes back with it. */
export async function askToDelete(order: SavedBillEntry, onDelete: () => void): Promise<void> {
  const back = tellCashBack(await loadCollected(order.salesNum ?? ""));
  appAlert(
    fill(tr("menu_del_title"), { name: order.title }),
    joinTexts([order.detail, back], "\n"),
    [
      { text: tr("cancel"), style: "cancel" },
      { text: tr("delete"), style: "destructive", onPress: onDelete },
    ],
  );
}

/** Whoever saves an order without its last dish means that it has gone. Gives whether there was one to ask about. */
export async function askAboutEmptied({ salesNum, lines }: Bill): Promise<boolean> {
  if (lines.length > 0) return false;
  const order = await findStoredOrder(salesNum).catch(() => undefined);
  if (order) await askToDelete(order, () => void deleteOrder(order).catch(tellTrouble));
  return order !== undefined;
}

const tellTrouble = () => appAlert(tr("shift_db_error"));
