import { useEffect, useLayoutEffect, useRef, useState, useSyncExternalStore } from "react";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import {
  applyRouteParams,
  type Bill,
  createEmptyBill,
  createLoadedBill,
  withUsualOngkir,
} from "../../shop/orders/bill";
import { createOpenBillStore, type OpenBillStore } from "../../shop/orders/createOpenBillStore";
import { delaySignOutWhileUnsaved } from "../../shop/orders/delaySignOut";
import { activeLines } from "../../shop/orders/lines";
import { setOpenBill } from "../../shop/orders/openBill";
import type { CashierParams } from "../../shop/orders/params";
import { showOpenBillOnDisplay } from "../../shop/orders/publishedBill";
import { copyUnsavedBillInBackground } from "../../shop/orders/unsavedOrder";
import { deleteOrdersLeftEmpty } from "../../shop/payment/deleteOrder";
import { voidDishesOfSavedOrder } from "../../shop/payment/saleOfBill";
import { lookupVoucherCode } from "../../shop/vouchers/lookupVoucherCode";
import { useLang } from "../../ui/useLang";
import { useStateFor } from "../../ui/useStateFor";
import { useRouteParams } from "../navigation";
import { useTillSettings } from "../order/useOpenBillPart";
import { useOrderOptions } from "../order/useOrderOptions";
import { useRemoveUsedVoucher } from "./useRemoveUsedVoucher";

export type CashierBill = {
  open: OpenBillStore;
  /**
   * The bill that the cashier wants to open while the open bill has unsaved dishes: a saved bill,
   * or a new one for a table. null if there is none.
   */
  pendingLoad: Bill | null;
  confirmPendingLoad: () => void;
  /**
   * Saves the open bill. Then the pending bill replaces it, unless that is an older copy of the
   * same bill. Rejects if saving fails; the open bill then stays.
   */
  saveAndLoadPending: () => Promise<void>;
  dropPendingLoad: () => void;
  /**
   * Says that a voucher code is unknown, or that the bill's voucher was removed because other
   * orders have used it up. Empty if there is nothing to say.
   */
  voucherMessage: string;
};

/**
 * Creates the bill of the cashier screen. It also applies what other screens pass back to it, for
 * example a saved bill to open, a table or a voucher.
 */
export function useCashierBill(): CashierBill {
  const { t } = useLang();
  const params = useRouteParams<"Cashier">();
  const orderOptions = useOrderOptions();
  const [open] = useState(() => createOpenBillStore(createEmptyBill(orderOptions)));
  const [pendingLoad, setPendingLoad] = useState<Bill | null>(null);
  const order = useSyncExternalStore(open.subscribe, open.getOrder);
  const [voucherMessage, setVoucherMessage] = useStateFor(order, "");
  useEffect(() => setOpenBill(open), [open]);
  useEffect(() => showOpenBillOnDisplay(open), [open]);
  useEffect(() => delaySignOutWhileUnsaved(open), [open]);
  useEffect(() => deleteOrdersLeftEmpty(open), [open]);
  useEffect(() => copyUnsavedBillInBackground(open), [open]);

  useRemoveUsedVoucher(open, order, (code) =>
    setVoucherMessage(fillPlaceholders(t("vou_is_used"), { k: code })),
  );

  const load = (bill: Bill) => {
    setPendingLoad(null);
    open.load(bill);
  };

  const lookUpVoucher = async (code: string) => {
    const { voucher } = open.get();
    const found = await lookupVoucherCode(code).catch(() => undefined);
    // Ignores the result if the cashier has meanwhile chosen another voucher or opened another
    // order.
    const isOutdated = order !== open.getOrder() || open.get().voucher !== voucher;
    if (found === undefined || isOutdated) return;
    open.change((current) => ({ ...current, voucher: found }));
    setVoucherMessage(found ? "" : t("scan_unknown_voucher"));
  };

  const handleParams = (newParams: CashierParams) => {
    if (newParams.loadItems) {
      const bill = createLoadedBill(newParams, orderOptions);
      if (!bill) return;
      const hasUnsavedDishes = activeLines(open.get().lines).length > 0 && !open.isStored();
      // If the same bill is opened again, nothing would change, so the cashier isn't asked.
      if (hasUnsavedDishes && JSON.stringify(bill) === JSON.stringify(open.get())) return;
      if (hasUnsavedDishes) setPendingLoad(bill);
      else load(bill);
      return;
    }
    open.change((bill) => applyRouteParams(bill, newParams, orderOptions));
    const code = newParams.voucherCode?.trim();
    if (newParams.voucher) setVoucherMessage("");
    else if (code) void lookUpVoucher(code);
  };

  // Applied before the screen is painted, so that the bill is never visible without these changes.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each object counts once
  useLayoutEffect(() => {
    if (params) handleParams(params);
  }, [params]);

  const settings = useTillSettings();
  const [initialSettings] = useState(settings);
  const isFeeDecided = useRef(false);
  useEffect(() => {
    // A new bill begins without a delivery fee. It gets the merchant's usual fee here, once the
    // settings have been read. If the screen was opened with a fee, that one stays.
    if (settings === initialSettings || isFeeDecided.current) return;
    isFeeDecided.current = true;
    if (params?.ongkir !== undefined) return;
    open.change((bill) => withUsualOngkir(bill, settings.deliveryFee));
  }, [settings, initialSettings, params, open]);

  return {
    open,
    pendingLoad,
    confirmPendingLoad: () => pendingLoad && load(pendingLoad),
    saveAndLoadPending: async () => {
      await open.save();
      await voidDishesOfSavedOrder(open.get());
      const { salesNum } = open.get();
      // `pendingLoad` can be an older copy of the bill that has just been saved. Then the open one
      // stays.
      if (salesNum && pendingLoad?.salesNum === salesNum) setPendingLoad(null);
      else if (pendingLoad) load(pendingLoad);
    },
    dropPendingLoad: () => setPendingLoad(null),
    voucherMessage,
  };
}
