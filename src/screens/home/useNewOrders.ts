import { useEffect } from "react";
import { onReturn } from "../../backend/api/onReturn";
import { onOrdersChanged } from "../../shop/onlineOrders/orderNews";
import { countNewOrders } from "../../shop/onlineOrders/pullOrders";
import { noteOrdersUnseen } from "../../shop/onlineOrders/unseenOrders";
import { useFreshData } from "../../ui/useFreshData";
import { useCutOff } from "../displays/useReach";

/** How many guests who ordered online wait for an answer; null while nobody knows. */
export function useNewOrders(): number | null {
  const { data, readAgain } = useFreshData(countNewOrders);
  useEffect(() => onOrdersChanged(readAgain), [readAgain]);
  useEffect(() => (data === null ? onReturn(readAgain) : undefined), [data, readAgain]);
  useEffect(() => {
    // Other tills answer guests too.
    if (data === 0) noteOrdersUnseen(false);
  }, [data]);
  return useCutOff() ? null : data;
}
