import { useCallback, useEffect, useEffectEvent, useRef } from "react";
import { onReturn } from "../../backend/api/onReturn";
import { onOrdersChanged } from "../../shop/onlineOrders/orderNews";
import { findNewOrders } from "../../shop/onlineOrders/pullOrders";
import { noteOrdersUnseen } from "../../shop/onlineOrders/unseenOrders";
import { useFreshData } from "../../ui/useFreshData";
import { useCutOff } from "../displays/useReach";

/** How many guests who ordered online wait for an answer; null while nobody knows. */
export function useNewOrders(): number | null {
  const further = useRef(new Set<string>());
  const load = useCallback(async () => {
    const heard = [...further.current];
    const orders = await findNewOrders();
    const isNew = (code: string) => orders?.some((order) => order.code === code);
    return orders && { count: orders.length, answered: heard.filter((code) => !isNew(code)) };
  }, []);
  const { data, readAgain } = useFreshData(load);
  const follow = useEffectEvent((codes: ReadonlySet<string> | null) => {
    // The kitchen gets on with them, and none of them becomes new again.
    if (codes && [...codes].every((code) => data?.answered.includes(code))) return;
    for (const code of codes ?? []) further.current.add(code);
    readAgain();
  });
  useEffect(() => onOrdersChanged(follow), []);
  const count = data?.count ?? null;
  useEffect(() => (count === null ? onReturn(readAgain) : undefined), [count, readAgain]);
  useEffect(() => {
    // Other tills answer guests too.
    if (count === 0) noteOrdersUnseen(false);
  }, [count]);
  return useCutOff() ? null : count;
}
