import { useCallback } from "react";
import { findOpenSale } from "../../shop/sales/storedSales";
import { useFreshData } from "../../ui/useFreshData";

/** The sale of an order that guests have begun to pay. */
export function useOpenSale(salesNum: string) {
  const read = useCallback(
    async () => ({ salesNum, sale: await findOpenSale(salesNum) }),
    [salesNum],
  );
  const { data, readAgain } = useFreshData(read);
  // Until the next order is read, the last one's sale is still there.
  const isKnown = data?.salesNum === salesNum;
  return { sale: isKnown ? data.sale : undefined, isKnown, readAgain };
}
