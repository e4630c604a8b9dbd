import { useEffect, useState } from "react";
import { getServerOrderIdForSale } from "../../shop/sales/serverOrderId";

/** The backend's order of the bill; the empty text until it has one. */
export function useOrderId(salesNum: string): string {
  const [orderId, setOrderId] = useState("");
  useEffect(() => {
    let isShown = true;
    void getServerOrderIdForSale(salesNum).then((id) => isShown && setOrderId(id ? `${id}` : ""));
    return () => {
      isShown = false;
    };
  }, [salesNum]);
  return orderId;
}
