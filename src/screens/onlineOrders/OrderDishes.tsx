import { StyleSheet, View } from "react-native";
import type { OnlineOrderRow } from "../../shop/onlineOrders/onlineOrder";
import { totalsOf } from "../../shop/onlineOrders/orderTotals";
import { chargeLabel } from "../../shop/receipt/charges";
import { serviceLabel } from "../../shop/sales/billLabels";
import { SERVICE_LEGACY } from "../../shop/sales/billSettings";
import { FEES, type Fee } from "../../shop/sales/guestsAndCharges";
import { AppText } from "../../ui/AppText";
import { Money } from "../../ui/Money";
import { TotalRow } from "../../ui/TotalRow";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

/** The order's dishes, fees and taxes. The sheet's foot shows the total. */
export function OrderDishes({ order }: { order: OnlineOrderRow }) {
  const { t } = useLang();
  const { sub, fee, ppnIncl, ongkir, rounding, ...charges } = totalsOf(order);
  const fees = { ...charges, feeQEL: fee };
  const labelOf = (name: Fee) =>
    name === "feeQEL" ? t("qel_fee") : chargeLabel(t, name, serviceLabel(t, SERVICE_LEGACY));
  const renderRow = (label: string, amount: number) =>
    amount === 0 ? null : <TotalRow key={label} label={label} amount={amount} />;
  return (
    <>
      {order.items.map(({ name, qty, price, note }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: one dish may stand there twice
        <View key={index} style={styles.dish}>
          <View style={styles.name}>
            <AppText weight="semibold" size={18}>{`${qty}x ${name}`}</AppText>
            {note ? (
              <AppText weight="medium" size={16} color={colors.muted}>
                {note}
              </AppText>
            ) : null}
          </View>
          <Money amount={qty * price} weight="semibold" size={17} />
        </View>
      ))}
      <View style={styles.sums}>
        <TotalRow label={t("c_subtotal")} amount={sub} />
        {FEES.map((name) => renderRow(labelOf(name), fees[name]))}
        <TotalRow label={t("qel_tax_incl")} amount={ppnIncl} />
        <TotalRow label={t("qel_shipping")} amount={ongkir || t("qel_free")} />
        {renderRow(t("qel_rounding"), rounding)}
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  dish: {
    flexDirection: "row",
    gap: 12,
    paddingVertical: 10,
    borderTopWidth: 1,
    borderColor: colors.line,
  },
  name: { flex: 1 },
  sums: { gap: 4, paddingTop: 10, borderTopWidth: 1, borderColor: colors.line },
});
