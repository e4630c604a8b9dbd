/*
 * Sums up a table's bill in three parts: a heading with guest, table and counts, the active lines
 * with their amounts, and the totals. The totals are worked out by the caller and must belong to
 * the same bill, as nothing here compares them with the lines.
 */
import { View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import type { Bill } from "../../shop/orders/bill";
import type { BillTotals } from "../../shop/orders/billTotals";
import { activeLines } from "../../shop/orders/lines";
import { itemTotal } from "../../shop/sales/cartLine";
import { AppText } from "../../ui/AppText";
import { joinTexts } from "../../ui/joinTexts";
import { TotalRow } from "../../ui/TotalRow";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { TotalRows } from "./TotalRows";
import { useGuestLabel } from "./useGuestLabel";

/**
 * `guests` is the number of guests shown in the heading, apart from `bill.guests`, which gives the
 * guest's label. An empty text is shown as 0.
 */
type TableBillSummaryProps = { bill: Bill; totals: BillTotals; guests: string };

/** A short list of what a table has ordered, with the total. */
export function TableBillSummary({ bill, totals, guests }: TableBillSummaryProps) {
  const { t } = useLang();
  const { table, voucher } = bill;
  // If this is empty, the heading uses the text of "guestFallback" instead.
  const guest = useGuestLabel(bill.guests);
  // Both the list and the test for an empty bill use these lines, so a bill whose lines are all
  // inactive shows "cartEmpty".
  const lines = activeLines(bill.lines);
  return (
    <>
      <AppText weight="bold" size={15}>
        {joinTexts([
          guest || t("guestFallback"),
          table && `${t("table")} ${table}`,
          fillPlaceholders(t("tbl_cap_pax"), { n: guests || 0 }),
          fillPlaceholders(t("itemCount"), { n: totals.count }),
        ])}
      </AppText>
      <View>
        {lines.length === 0 ? <AppText color={colors.muted}>{t("cartEmpty")}</AppText> : null}
        {lines.map((line, index) => (
          <TotalRow
            // biome-ignore lint/suspicious/noArrayIndexKey: the lines keep their places
            key={index}
            label={`${line.qty}x ${line.name}`}
            amount={itemTotal(line)}
          />
        ))}
      </View>
      <TotalRows look="summary" totals={totals} voucher={voucher} />
      <TotalRow strong size={17} label={t("total")} amount={totals.total} />
    </>
  );
}
