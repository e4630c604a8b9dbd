import { View } from "react-native";
import type { TextKey } from "../../base/i18n/lookup";
import { rp } from "../../base/money/format";
import { paymentPartLabel, type RefundPart, sumOfRefunds } from "../../shop/voids/refunds";
import { TotalRow } from "../../ui/TotalRow";
import { useLang } from "../../ui/useLang";

/**
 * Shows the refund, with the amount for each payment method, so that the cashier knows how much
 * cash to hand out. Vouchers that aren't refunded are listed too.
 */
export function RefundRows({ back }: { back: readonly RefundPart[] }) {
  const { t } = useLang();
  return (
    <View>
      <TotalRow strong size={16} label={t("cx_back")} amount={sumOfRefunds(back)} />
      {back.map((part) => {
        const label = paymentPartLabel(part, t);
        return <TotalRow isPart key={label} size={16} label={label} amount={part.amount} />;
      })}
    </View>
  );
}

/** The refund of `RefundRows` as a text with several lines, for dialogs that only show text. */
export function refundText(back: readonly RefundPart[], t: (key: TextKey) => string): string {
  const sum = `${t("cx_back")}: ${rp(sumOfRefunds(back))}`;
  return [sum, ...back.map((part) => `${paymentPartLabel(part, t)}: ${rp(part.amount)}`)].join(
    "\n",
  );
}
