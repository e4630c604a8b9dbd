import { useCallback } from "react";
import { findOpenSale } from "../../shop/sales/storedSales";
import { useFreshData } from "../../ui/useFreshData";

/**
 * Reads the stored sale of an order. `sale` is undefined if there is none that still has to be
 * paid. It is also undefined until the sale is read; `isKnown` is false then.
 */
export function useOpenSale(salesNum: string) {
  const read = useCallback(
    async () => ({ salesNum, sale: await findOpenSale(salesNum) }),
    [salesNum],
  );
  const { data, readAgain } = useFreshData(read);
  // After a change of `salesNum`, `data` still has the former order's sale until the new one is
  // read.
  const isKnown = data?.salesNum === salesNum;
  return { sale: isKnown ? data.sale : undefined, isKnown, readAgain };
}
