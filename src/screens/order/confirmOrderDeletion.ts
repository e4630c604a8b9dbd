import { appAlert } from "../../base/alerts";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { tr } from "../../base/i18n/lookup";
import type { Bill } from "../../shop/orders/bill";
import type { SavedBillEntry } from "../../shop/orders/savedBills";
import { cashToReturnText, loadCollected } from "../../shop/payment/collected";
import { deleteOrder, findSavedOrder } from "../../shop/payment/deleteOrder";
import { joinTexts } from "../../ui/joinTexts";

/**
 * Asks the cashier whether to delete the order, and says how much cash must then be given back to
 * the guests. `onDelete` is called if the cashier agrees.
 */
export async function confirmOrderDeletion(
  order: SavedBillEntry,
  onDelete: () => void,
): Promise<void> {
  const refundText = cashToReturnText(await loadCollected(order.salesNum ?? ""));
  appAlert(
    fillPlaceholders(tr("menu_del_title"), { name: order.title }),
    joinTexts([order.detail, refundText], "\n"),
    [
      { text: tr("cancel"), style: "cancel" },
      { text: tr("delete"), style: "destructive", onPress: onDelete },
    ],
  );
}

/**
 * Call it when the cashier saves an order. If the order has no lines left but was saved before,
 * asks the cashier whether to delete it, and deletes it if they agree. Returns whether it has
 * asked, not the cashier's answer.
 */
export async function askToDeleteEmptyOrder({ salesNum, lines }: Bill): Promise<boolean> {
  if (lines.length > 0) return false;
  const order = await findSavedOrder(salesNum).catch(() => undefined);
  if (order)
    await confirmOrderDeletion(order, () => void deleteOrder(order).catch(showStorageError));
  return order !== undefined;
}

const showStorageError = () => appAlert(tr("shift_db_error"));
