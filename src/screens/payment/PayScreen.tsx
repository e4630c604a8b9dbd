import { ScrollView, StyleSheet, View } from "react-native";
import { itemTotal } from "../../shop/sales/cartLine";
import { AppText } from "../../ui/AppText";
import { Foot } from "../../ui/Foot";
import { Panel } from "../../ui/Panel";
import { ScreenHeader } from "../../ui/ScreenHeader";
import { TotalRow } from "../../ui/TotalRow";
import { colors, wideCenterSm } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { goBack, useRouteParams } from "../navigation";

/** Holds the place of the payment: it shows the bill that is to be paid. */
export function PayScreen() {
  const { t } = useLang();
  const params = useRouteParams<"Pay">() ?? {};
  const { items = [], total = 0, voucher, orderTotal } = params;
  const code = params.voucherCode ?? (typeof voucher === "object" ? voucher.code : "");
  const facts = [
    [t("txMode"), params.mode],
    [t("table"), params.table],
    [t("guestName"), params.customer],
    ["No.", params.salesNum],
    ["Voucher", code],
  ] as const;
  const amounts = [
    [t("discount"), params.discount],
    [t("taxIncl"), params.tax],
    ["Service", params.service],
    [t("feeQEL").replace(" ({r}%)", ""), params.feeQEL],
    [t("packaging"), params.packaging],
    [t("deliveryFee"), (params.ongkir ?? 0) - (params.ongkirCut ?? 0)],
    [t("rounding"), params.rounding],
    [t("bill_total"), orderTotal],
  ] as const;
  return (
    <View style={styles.screen}>
      <ScreenHeader title={t("title_pay")} onBack={goBack} />
      <ScrollView contentContainerStyle={[styles.content, wideCenterSm]}>
        <AppText color={colors.muted}>{`${t("title_pay")} ${t("dash_not_available")}`}</AppText>
        <Panel>
          {facts.map(([label, text]) =>
            text ? <TotalRow key={label} label={label} amount={text} /> : null,
          )}
        </Panel>
        <Panel>
          {items.map((line, index) => (
            <TotalRow
              // biome-ignore lint/suspicious/noArrayIndexKey: the lines keep their places
              key={index}
              label={`${line.qty} × ${line.name}`}
              amount={itemTotal(line)}
            />
          ))}
          {amounts.map(([label, amount]) =>
            amount ? <TotalRow key={label} label={label} amount={amount} /> : null,
          )}
        </Panel>
      </ScrollView>
      <Foot label={t("total")} amount={total} />
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: colors.bg },
  content: { gap: 12, padding: 12 },
});
