import { useEffect, useState } from "react";
import { getServerOrderIdForSale } from "../../shop/sales/serverOrderId";
import { whenLoaded } from "../../ui/whenLoaded";

/** The backend's order of the bill; the empty text until it has one. */
export function useOrderId(salesNum: string): string {
  const [orderId, setOrderId] = useState("");
  useEffect(
    () => whenLoaded(getServerOrderIdForSale(salesNum), (id) => setOrderId(id ? `${id}` : "")),
    [salesNum],
  );
  return orderId;
}
