import { useCallback, useEffect, useEffectEvent, useRef } from "react";
import { onBackendReturn } from "../../backend/api/onBackendReturn";
import { onOrdersChanged } from "../../shop/onlineOrders/orderNews";
import { pullAllNewOrders } from "../../shop/onlineOrders/pullOrders";
import { setOrdersUnseen } from "../../shop/onlineOrders/unseenOrders";
import { useFreshData } from "../../ui/useFreshData";
import { useIsBackendCutOff } from "../displays/useBackendReach";

/**
 * Returns how many online orders haven't been accepted or rejected yet; null if this isn't known.
 */
export function useNewOrderCount(): number | null {
  const changedCodes = useRef(new Set<string>());
  const load = useCallback(async () => {
    const codesAtStart = [...changedCodes.current];
    const orders = await pullAllNewOrders();
    const isNew = (code: string) => orders?.some((order) => order.code === code);
    return (
      orders && { count: orders.length, answered: codesAtStart.filter((code) => !isNew(code)) }
    );
  }, []);
  const { data, readAgain } = useFreshData(load);
  const handleChangedOrders = useEffectEvent((codes: ReadonlySet<string> | null) => {
    // These orders have been answered already. Their status only changes further, so the count
    // stays the same.
    if (codes && [...codes].every((code) => data?.answered.includes(code))) return;
    for (const code of codes ?? []) changedCodes.current.add(code);
    readAgain();
  });
  useEffect(() => onOrdersChanged(handleChangedOrders), []);
  const count = data?.count ?? null;
  useEffect(() => (count === null ? onBackendReturn(readAgain) : undefined), [count, readAgain]);
  useEffect(() => {
    // If another till has answered the last order, the menu button's dot is removed.
    if (count === 0) setOrdersUnseen(false);
  }, [count]);
  return useIsBackendCutOff() ? null : count;
}
