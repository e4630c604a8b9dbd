import { useCallback } from "react";
import { fill } from "../../base/i18n/fill";
import type { Bill } from "../../shop/orders/bill";
import { stillOwed } from "../../shop/orders/billTotals";
import { findOpenSales } from "../../shop/sales/storedSales";
import { rp } from "../../ui/theme";
import { useFreshData } from "../../ui/useFreshData";
import { useLang } from "../../ui/useLang";

/** What guests have to pay of a bill that comes to `total`: the rest, once some of them have paid. */
export function useStillOwed({ salesNum, lines }: Pick<Bill, "salesNum" | "lines">, total: number) {
  const { t } = useLang();
  const read = useCallback(async () => {
    const sales = await findOpenSales([salesNum]);
    return { salesNum, sale: sales.get(salesNum) };
  }, [salesNum]);
  const { data } = useFreshData(read);
  // Until the next bill is read, the last one's sale is still there.
  const sale = data?.salesNum === salesNum ? data.sale : undefined;
  const owed = stillOwed(sale, lines, total);
  const paid = sale?.paid ?? 0;
  return {
    owed,
    label: t(paid > 0 ? "pay_remaining" : "total"),
    /** How much was collected before, of how much; empty before the first payment. */
    collected: paid > 0 ? fill(t("pay_group_collected"), { p: rp(paid), g: rp(paid + owed) }) : "",
  };
}
