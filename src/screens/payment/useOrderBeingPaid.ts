import { useEffect, useEffectEvent, useRef, useState } from "react";
import { logAndReturn } from "../../base/failures";
import { uuidv7 } from "../../base/ids";
import type { PayEntries } from "../../shop/payment/calculatePayAmounts";
import { deleteCollected, storeCollected } from "../../shop/payment/collected";
import type { PayBill } from "../../shop/payment/payBill";
import { saveOrderWithCollected } from "../../shop/payment/saveOrderWithCollected";
import { getOrCreatePayChainId } from "../../shop/sales/payChain";

/**
 * Stores the payments that are taken for an order. With the first one, the order itself is saved
 * too, and gets a number if it has none.
 */
export function useOrderBeingPaid(opened: PayBill, state: PayEntries) {
  const [drawn, setDrawn] = useState("");
  // The number under which the order is being saved. Later steps wait for this. Otherwise they
  // would draw a second number, or a paid order would stay among the saved ones.
  const storing = useRef(Promise.resolve(""));
  const readSalesNum = async () => {
    const number = await storing.current;
    return opened.salesNum || number;
  };

  // All attempts to pay on this screen use one client id, so that a second attempt doesn't become a
  // second sale.
  const clientId = useRef<string | null>(null);
  const getClientId = async () => {
    clientId.current ??= opened.salesNum
      ? await getOrCreatePayChainId(opened.salesNum, opened.clientId)
      : opened.clientId || uuidv7();
    return clientId.current;
  };

  // More money may be taken while the order is being saved. So the newest state is stored.
  const latest = useRef(state);
  latest.current = state;
  /** Saves the order with the payments taken so far. Rejects if it can't be saved. */
  const keepOrder = () => {
    const former = readSalesNum();
    const kept = former.then(async (salesNum) => {
      const id = await getClientId();
      return saveOrderWithCollected({ ...opened, salesNum }, id, () => latest.current);
    });
    storing.current = kept.then(
      ({ salesNum }) => {
        setDrawn(salesNum);
        return salesNum;
      },
      () => former,
    );
    return kept;
  };

  const salesNum = opened.salesNum || drawn;
  useEffect(() => void storeCollected(salesNum, state), [salesNum, state]);
  const hasTaken = state.tenders.length > 0;
  const keepTaken = useEffectEvent(() => {
    keepOrder().catch(logAndReturn("store an order that is being paid"));
  });
  useEffect(() => {
    if (hasTaken) keepTaken();
  }, [hasTaken]);

  const forget = async () => void deleteCollected(await readSalesNum());
  return { salesNum, readSalesNum, getClientId, keepOrder, forget };
}
