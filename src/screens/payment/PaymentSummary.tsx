import { StyleSheet, View } from "react-native";
import { isOngkirVoucher } from "../../shop/vouchers/appliedVoucher";
import { joinTexts } from "../../ui/joinTexts";
import { TotalRow } from "../../ui/TotalRow";
import { rp, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import type { OngoingPayment } from "./useOngoingPayment";

/**
 * Shows how the amount due is calculated, and the payments that were added on this screen. The
 * screen's foot shows what is left to pay.
 */
export function PaymentSummary({ bill, state, amounts, removeTender }: OngoingPayment) {
  const { t } = useLang();
  const size = useIsWide() ? 16 : 14;
  const { voucher, tenders } = state;
  const { ongkir } = bill.delivery;
  // A guest who pays a share only sees its amount, without the discount on the delivery fee.
  const ongkirCut = bill.isShare ? 0 : amounts.delivery.ongkirCut;
  const deliveryVoucherText = voucher && isOngkirVoucher(voucher) ? ` (${voucher.code})` : "";
  const voucherAmount = voucher && !deliveryVoucherText ? voucher.amount : 0;
  // `isPart`: true for the order's own discounts. They are already subtracted from the total above.
  const renderDeduction = (label: string, amount: number, isPart = false) =>
    amount > 0 ? (
      <TotalRow
        isPart={isPart}
        isLess={!isPart}
        size={size}
        label={label}
        amount={`−${rp(amount)}`}
      />
    ) : null;
  // The touch areas of two neighbouring payments each get half of the gap. If they overlapped,
  // Android would give taps there to the lower one.
  const hitSlopOf = (index: number) => ({
    ...(index > 0 && { top: GAP / 2 }),
    ...(index < tenders.length - 1 && { bottom: GAP / 2 }),
  });
  const hasSummary = bill.discount > 0 || voucher !== null || ongkirCut > 0 || amounts.tip > 0;
  return (
    <View style={styles.sums}>
      <TotalRow size={size} label={t("c_total")} amount={bill.total} />
      {ongkir > 0 ? <TotalRow isPart size={size} label={t("ongkir")} amount={ongkir} /> : null}
      {renderDeduction(t("pay_sum_incl"), bill.discount, true)}
      {renderDeduction(joinTexts([t("ok_voucher"), voucher?.code], " "), voucherAmount)}
      {renderDeduction(t("rc_ongkir_cut") + deliveryVoucherText, ongkirCut, !deliveryVoucherText)}
      {amounts.tip > 0 ? (
        <TotalRow size={size} label={t("pay_tip_row")} amount={`+${rp(amounts.tip)}`} />
      ) : null}
      {hasSummary ? (
        <TotalRow strong size={size} label={t("pay_sum_due")} amount={amounts.due} />
      ) : null}
      {tenders.map(({ id, label, amount }, index) => (
        <TotalRow
          key={id}
          size={size}
          label={label}
          amount={amount}
          onRemove={{
            label: `${t("delete")} ${label} ${rp(amount)}`,
            press: () => removeTender(id),
            hitSlop: hitSlopOf(index),
          }}
        />
      ))}
    </View>
  );
}

const GAP = 4;

const styles = StyleSheet.create({ sums: { gap: GAP } });
