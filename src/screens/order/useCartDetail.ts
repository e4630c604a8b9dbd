import { useFocusEffect } from "@react-navigation/native";
import { useCallback, useEffect, useRef, useState } from "react";
import { readCount } from "../../base/reading";
import { type Bill, emptyBill } from "../../shop/orders/bill";
import { changeOpenBill, getOpenBill } from "../../shop/orders/openBill";
import { takeFields } from "../../shop/orders/order";
import type { CartDetailParams } from "../../shop/orders/params";
import { defaultOngkirForMode } from "../../shop/sales/deliveryFee";

export type CartDetail = {
  bill: Bill;
  /** Also changes the open cashier's bill: what was taken off here must not be charged there. */
  change: (change: (bill: Bill) => Bill) => Bill;
  params: CartDetailParams;
  /** Of this bill; undefined for the usual one of its sales mode. */
  packaging: number | undefined;
};

const NOTHING: CartDetailParams = {};

/** The open cashier's order, for a screen above it. Without a cashier it is what was handed over. */
export function useCartDetail(params = NOTHING): CartDetail {
  const [bill, setBill] = useState(() => getOpenBill() ?? beginWith(params));
  const latest = useRef(bill);
  const taken = useRef(params);

  const change: CartDetail["change"] = (make) => {
    // The cashier may have drawn its number since this screen last looked.
    const next = make(getOpenBill() ?? latest.current);
    latest.current = next;
    setBill(next);
    changeOpenBill(() => next);
    return next;
  };

  // Another screen comes back with a part of the bill.
  useEffect(() => {
    if (taken.current === params) return;
    taken.current = params;
    change((before) => applyParams(before, params));
  });

  // Or it has changed the cashier's bill: drawn its number, or moved dishes to another table.
  useFocusEffect(
    useCallback(() => {
      const open = getOpenBill();
      if (!open || taken.current !== params) return;
      latest.current = open;
      setBill(open);
    }, [params]),
  );

  const { packaging } = params;
  return {
    bill,
    change,
    params,
    packaging: packaging === undefined ? undefined : readCount(packaging),
  };
}

function beginWith(params: CartDetailParams): Bill {
  const mode = params.mode || "DINE IN";
  const ongkir = defaultOngkirForMode(mode);
  return applyParams({ ...emptyBill({ modes: [mode] }), ongkir }, params);
}

/** Fields that are absent change nothing. */
function applyParams(bill: Bill, params: CartDetailParams): Bill {
  const lines = params.items?.length && !bill.isLocked ? params.items : bill.lines;
  return { ...bill, ...takeFields(bill, params), lines };
}
