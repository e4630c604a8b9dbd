import { useEffect, useMemo, useState } from "react";
import {
  getCachedDeliveryEnabled,
  subscribeDeliveryFlag,
} from "../../backend/merchant/cachedMerchant";
import { getBinding } from "../../session/binding";
import { isDeliveryChannelLabel, posModesFor } from "../../session/merchantType";
import type { Bill, OrderOptions } from "../../shop/orders/bill";
import { useTillSettings } from "./useOpenBillPart";
import { useOpenSale } from "./useOpenSale";

/**
 * The merchant's sales modes, and whether this till may change saved orders and sell custom items.
 */
export function useOrderOptions(): OrderOptions {
  const [hasDelivery, setHasDelivery] = useState(getCachedDeliveryEnabled);
  useEffect(() => subscribeDeliveryFlag(setHasDelivery), []);
  const { editOrder, customItems } = useTillSettings().flags;
  const merchantType = getBinding()?.merchantType;
  return useMemo(() => {
    const modes = posModesFor(merchantType);
    return {
      modes: hasDelivery ? modes : modes.filter((mode) => !isDeliveryChannelLabel(mode)),
      editOrder,
      customItems,
    };
  }, [merchantType, hasDelivery, editOrder, customItems]);
}

/**
 * The sales modes that can be chosen for an order. After the first payment that is only its present
 * one, because the kitchen wouldn't get the change.
 */
export function useSalesModes({
  salesNum,
  mode,
}: Pick<Bill, "salesNum" | "mode">): readonly string[] {
  const { modes } = useOrderOptions();
  const { sale } = useOpenSale(salesNum);
  return sale && sale.paid > 0 ? [mode] : modes;
}
