import { useEffect, useEffectEvent } from "react";
import { onReturn } from "../../backend/api/onReturn";
import { onOrdersChanged } from "../../shop/onlineOrders/orderNews";
import { findNewOrders } from "../../shop/onlineOrders/pullOrders";
import { noteOrdersUnseen } from "../../shop/onlineOrders/unseenOrders";
import { useFreshData } from "../../ui/useFreshData";
import { useCutOff } from "../displays/useReach";

/** How many guests who ordered online wait for an answer; null while nobody knows. */
export function useNewOrders(): number | null {
  const { data: orders, readAgain } = useFreshData(findNewOrders);
  const readIfNew = useEffectEvent((further: ReadonlySet<string> | null) => {
    if (!further || !orders || orders.some(({ code }) => further.has(code))) readAgain();
  });
  useEffect(() => onOrdersChanged(readIfNew), []);
  const data = orders?.length ?? null;
  useEffect(() => (data === null ? onReturn(readAgain) : undefined), [data, readAgain]);
  useEffect(() => {
    // Other tills answer guests too.
    if (data === 0) noteOrdersUnseen(false);
  }, [data]);
  return useCutOff() ? null : data;
}
