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
export function useOrderBeingPaid(bill: PayBill, state: PayEntries) {
  const [drawnNumber, setDrawnNumber] = useState("");
  // The number under which the order is being saved. Later steps wait for this. Otherwise they
  // would draw a second number, or a paid order would stay among the saved ones.
  const storing = useRef(Promise.resolve(""));
  const readSalesNum = async () => {
    const number = await storing.current;
    return bill.salesNum || number;
  };

  // All attempts to pay on this screen use one client id, so that a second attempt doesn't become a
  // second sale.
  const clientId = useRef<string | null>(null);
  const getClientId = async () => {
    clientId.current ??= bill.salesNum
      ? await getOrCreatePayChainId(bill.salesNum, bill.clientId)
      : bill.clientId || uuidv7();
    return clientId.current;
  };

  // More money may be taken while the order is being saved. So the newest state is stored.
  const latestState = useRef(state);
  latestState.current = state;
  /** Saves the order with the payments taken so far. Rejects if it can't be saved. */
  const keepOrder = () => {
    const previousNumber = readSalesNum();
    const savingOrder = previousNumber.then(async (salesNum) => {
      const id = await getClientId();
      return saveOrderWithCollected({ ...bill, salesNum }, id, () => latestState.current);
    });
    storing.current = savingOrder.then(
      ({ salesNum }) => {
        setDrawnNumber(salesNum);
        return salesNum;
      },
      () => previousNumber,
    );
    return savingOrder;
  };

  const salesNum = bill.salesNum || drawnNumber;
  useEffect(() => void storeCollected(salesNum, state), [salesNum, state]);
  const hasPayments = state.tenders.length > 0;
  const saveWithPayments = useEffectEvent(() => {
    keepOrder().catch(logAndReturn("store an order that is being paid"));
  });
  useEffect(() => {
    if (hasPayments) saveWithPayments();
  }, [hasPayments]);

  const forget = async () => void deleteCollected(await readSalesNum());
  return { salesNum, readSalesNum, getClientId, keepOrder, forget };
}
