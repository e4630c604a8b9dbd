/*
 * Shows the voucher on a bill with the discount it gives, or a button to choose one if there is
 * none. The voucher and the totals come from the parent, which also does the choosing and
 * removing, so the two must be updated together for the code and the amount to match.
 */
import { StyleSheet, View } from "react-native";
import type { BillTotals } from "../../shop/orders/billTotals";
import { type AppliedVoucher, isOngkirVoucher } from "../../shop/vouchers/appliedVoucher";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { joinTexts } from "../../ui/joinTexts";
import { MoneyText } from "../../ui/Money";
import { Panel } from "../../ui/Panel";
import { TextLink } from "../../ui/TextLink";
import { colors, rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

type VoucherPanelProps = {
  voucher: AppliedVoucher | null;
  /** The delivery fee before the voucher's discount. */
  ongkir: number;
  totals: BillTotals;
  /**
   * Called both to choose a first voucher and to change the present one.
   */
  onChoose: () => void;
  onRemove: () => void;
};

export function VoucherPanel({ voucher, ongkir, totals, onChoose, onRemove }: VoucherPanelProps) {
  const { t } = useLang();
  // Picks the amount to show. With a delivery voucher and a fee of 10000, the text names the
  // delivery fee and shows `ongkirCut`. With a fee of 0 there is nothing to cut, so the same
  // voucher is shown with `voucherAmt` and without those words.
  const isForDelivery = voucher !== null && isOngkirVoucher(voucher) && ongkir > 0;
  return (
    <Panel>
      <AppText weight="semibold" size={13} color={colors.muted}>
        {t("voucherPromo")}
      </AppText>
      {voucher ? (
        <>
          <View style={styles.row}>
            <View style={styles.words}>
              <AppText weight="bold" size={17}>
                {voucher.code}
              </AppText>
              <MoneyText
                text={joinTexts(
                  [
                    t("discount"),
                    isForDelivery && t("ongkir"),
                    rp(isForDelivery ? totals.ongkirCut : totals.voucherAmt),
                  ],
                  " ",
                )}
                color={colors.muted}
              />
            </View>
            <TextLink title={t("promo_remove")} color={colors.red} onPress={onRemove} />
          </View>
          <TextLink
            title={t("changeVoucher")}
            color={colors.blueDark}
            onPress={onChoose}
            style={styles.change}
          />
        </>
      ) : (
        <AppButton variant="secondary" size="md" title={`+ ${t("usePromo")}`} onPress={onChoose} />
      )}
    </Panel>
  );
}

/**
 * The negative margin takes 8 off the space above and below the link for changing the voucher, so
 * it sits closer to its neighbours.
 */
const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "center", gap: 12 },
  words: { flex: 1 },
  change: { alignItems: "flex-start", marginVertical: -8 },
});
