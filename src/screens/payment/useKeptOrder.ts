import { useEffect, useEffectEvent, useRef, useState } from "react";
import { noteFailure } from "../../base/failures";
import { uuidv7 } from "../../base/ids";
import { forgetCollected, keepCollected } from "../../shop/payment/collected";
import { keepBeforePaying } from "../../shop/payment/keepBeforePaying";
import type { PayState } from "../../shop/payment/payAmounts";
import type { PayBill } from "../../shop/payment/payBill";
import { getOrCreatePayChainId } from "../../shop/sales/payChain";

/**
 * Keeps what is collected for an order, and with the first tender the order itself: it stands among the saved ones
 * from then on, and one that had no number goes on under the one that it got.
 */
export function useKeptOrder(opened: PayBill, state: PayState) {
  const [drawn, setDrawn] = useState("");
  // Whoever overtook an order that is being stored would draw another number, or leave a paid one among the saved.
  const storing = useRef(Promise.resolve(""));
  const readSalesNum = async () => {
    const number = await storing.current;
    return opened.salesNum || number;
  };

  // One for the whole visit: a second attempt must not become a second sale.
  const clientId = useRef<string | null>(null);
  const getClientId = async () => {
    clientId.current ??= opened.salesNum
      ? await getOrCreatePayChainId(opened.salesNum, opened.clientId)
      : opened.clientId || uuidv7();
    return clientId.current;
  };

  // Money may be taken while the order is being stored.
  const latest = useRef(state);
  latest.current = state;
  /** Rejects when nothing was stored. */
  const keepOrder = () => {
    const former = readSalesNum();
    const kept = former.then(async (salesNum) => {
      const id = await getClientId();
      return keepBeforePaying({ ...opened, salesNum }, id, () => latest.current);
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
  useEffect(() => void keepCollected(salesNum, state), [salesNum, state]);
  const hasTaken = state.tenders.length > 0;
  const keepTaken = useEffectEvent(() => {
    keepOrder().catch(noteFailure("keep an order that is being paid"));
  });
  useEffect(() => {
    if (hasTaken) keepTaken();
  }, [hasTaken]);

  const forget = async () => void forgetCollected(await readSalesNum());
  return { salesNum, readSalesNum, getClientId, keepOrder, forget };
}
