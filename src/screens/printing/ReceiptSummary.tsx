/*
 * Turns one receipt into rows of a label and an amount. Payment labels come from two sources, the
 * receipt's payments and its shares, and are merged into a single row. The rows for charges
 * follow, as `chargeRows` builds them. The component keeps no state and changes nothing in the
 * receipt.
 */
import { View } from "react-native";
import { chargeRows } from "../../shop/receipt/charges";
import type { Receipt } from "../../shop/receipt/receipt";
import { SERVICE_LEGACY } from "../../shop/sales/billSettings";
import { methodLabel } from "../../shop/sales/methodLabel";
import { paymentPartLabel } from "../../shop/voids/refunds";
import { AppText } from "../../ui/AppText";
import { TotalRow } from "../../ui/TotalRow";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

/** The sale's number, sales mode and payment methods, for the column beside the receipt. */
export function ReceiptSummary({ receipt }: { receipt: Receipt }) {
  const { t } = useLang();
  const { no, shownMode, method, payments, shares } = receipt;
  const methods = payments.map((paid) => paymentPartLabel(paid, t));
  // A share without a method adds nothing. Repeated labels may stay in the list, because the Set
  // below drops them: "A", "B", "A" is shown as "A + B". An empty list joins to an empty text, so
  // the row falls back to `method` and then to "-".
  for (const share of shares) if (share.method) methods.push(methodLabel(share.method, t));
  return (
    <>
      <AppText accessibilityRole="header" weight="bold" size={18}>
        {t("rc_summary")}
      </AppText>
      <View>
        <AppText size={15} color={colors.muted}>
          {t("rc_no")}
        </AppText>
        <AppText weight="semibold" size={15}>
          {no || "-"}
        </AppText>
      </View>
      <TotalRow label={t("rc_mode")} amount={shownMode || "-"} />
      <TotalRow
        label={t("rc_method")}
        amount={[...new Set(methods)].join(" + ") || method || "-"}
      />
      {chargeRows(receipt, SERVICE_LEGACY, ["ongkir", "ongkirCut"]).map((row) => (
        <TotalRow key={row.label} {...row} />
      ))}
    </>
  );
}
