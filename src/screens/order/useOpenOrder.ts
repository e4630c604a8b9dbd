import { useFocusEffect } from "@react-navigation/native";
import { useCallback, useEffect, useMemo, useRef, useState } from "react";
import { type Bill, createEmptyBill } from "../../shop/orders/bill";
import { changeOpenBill, getOpenBill } from "../../shop/orders/openBill";
import { withNewFields } from "../../shop/orders/order";
import type { CartDetailParams } from "../../shop/orders/params";
import { defaultOngkirForMode } from "../../shop/sales/deliveryFee";

export type OpenOrderState = {
  /** The bill with the packaging fee that was passed to this screen. */
  bill: Bill;
  /**
   * Changes the bill on this screen and on the cashier screen, and returns it. Both must agree, or
   * the cashier would charge for a removed dish.
   */
  change: (change: (bill: Bill) => Bill) => Bill;
  params: CartDetailParams;
};

const NO_PARAMS: CartDetailParams = {};

/**
 * Gives another screen the bill that is open on the cashier screen, and lets it change that bill.
 * If the cashier screen is closed, the bill is made from the route's parameters.
 */
export function useOpenOrder(params = NO_PARAMS): OpenOrderState {
  const [bill, setBill] = useState(() => getOpenBill() ?? createBill(params));
  const latestBill = useRef(bill);
  const appliedParams = useRef(params);

  const change: OpenOrderState["change"] = (make) => {
    // Starts from the open bill, because the cashier screen may have changed it, for example by
    // drawing its number.
    const next = make(getOpenBill() ?? latestBill.current);
    latestBill.current = next;
    setBill(next);
    changeOpenBill(() => next);
    return next;
  };

  // Another screen has returned with new parameters, such as a voucher. Applies them to the bill.
  useEffect(() => {
    if (appliedParams.current === params) return;
    appliedParams.current = params;
    change((before) => applyParams(before, params));
  });

  // Another screen may also have changed the open bill itself, for example by moving dishes to
  // another table.
  useFocusEffect(
    useCallback(() => {
      const open = getOpenBill();
      if (!open || appliedParams.current !== params) return;
      latestBill.current = open;
      setBill(open);
    }, [params]),
  );

  const { packaging } = params;
  const pricedBill = useMemo(() => ({ ...bill, packaging }), [bill, packaging]);
  return { bill: pricedBill, change, params };
}

function createBill(params: CartDetailParams): Bill {
  const mode = params.mode || "DINE IN";
  const ongkir = defaultOngkirForMode(mode);
  return applyParams({ ...createEmptyBill({ modes: [mode] }), ongkir }, params);
}

/**
 * Applies the fields that `params` has. The others stay as they are, and so do the dishes of a
 * locked bill.
 */
function applyParams(bill: Bill, params: CartDetailParams): Bill {
  const lines = params.items?.length && !bill.isLocked ? params.items : bill.lines;
  return { ...bill, ...withNewFields(bill, params), lines };
}
