import { useEffect, useState } from "react";
import { getServerOrderIdForSale } from "../../shop/sales/serverOrderId";
import { whenLoaded } from "../../ui/whenLoaded";

/**
 * The id of the backend's order for this bill. Empty until it is read, and if this device doesn't
 * have it.
 */
export function useServerOrderId(salesNum: string): string {
  const [orderId, setOrderId] = useState("");
  useEffect(
    () => whenLoaded(getServerOrderIdForSale(salesNum), (id) => setOrderId(id ? `${id}` : "")),
    [salesNum],
  );
  return orderId;
}
