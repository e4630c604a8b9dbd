import { useEffect, useState } from "react";
import { StyleSheet, View } from "react-native";
import {
  type HistoryLine,
  type HistoryTxn,
  methodName,
  paymentLabel,
} from "../../shop/history/historyTxn";
import {
  loadPaymentsAndRefunds,
  type PaymentsAndRefunds,
} from "../../shop/history/paymentsAndRefunds";
import { lineAmount, saleSums } from "../../shop/history/saleSums";
import { refreshTillSettings } from "../../shop/orders/tillSettings";
import { chargeRows } from "../../shop/receipt/charges";
import { refundLabelBelowPayments } from "../../shop/voids/refunds";
import { AppText } from "../../ui/AppText";
import { Money, MoneyText } from "../../ui/Money";
import { TotalRow } from "../../ui/TotalRow";
import { colors, rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { whenLoaded } from "../../ui/whenLoaded";
import { useTillSettings } from "../order/useOpenBillPart";
import { SaleTag } from "./SaleTag";

/** A sale's payments, dishes and charges. The screen's foot shows the total. */
export function SaleFacts({ sale }: { sale: HistoryTxn }) {
  const { t } = useLang();
  const { no, date, time, mode, cashier, table, customer, items, paidWith = [] } = sale;
  const { service } = useTillSettings();
  const changed = usePaymentsAndRefunds(sale);
  useEffect(() => void refreshTillSettings(), []);
  const sums = saleSums(sale);
  const pieceCount = items.reduce((sum, { qty }) => sum + qty, 0);
  return (
    <>
      <View>
        <View style={styles.head}>
          <AppText accessibilityRole="header" weight="bold" size={16} style={styles.title}>
            {`${mode} - ${t("c_cashier")} ${cashier}`}
          </AppText>
          <SaleTag sale={sale} />
        </View>
        <AppText size={12} color={colors.muted} style={styles.number}>
          {`${no} - ${date} ${time}`}
        </AppText>
      </View>
      <View style={styles.parts}>
        <View style={[styles.rows, styles.part]}>
          {changed ? (
            <>
              {changed.paidWith.map(({ method, amount }) => (
                <TotalRow key={method} label={methodName(method)} amount={amount} />
              ))}
              {changed.refunds.map((refund) => {
                const label = refundLabelBelowPayments(refund, t);
                return (
                  <TotalRow isLess key={label} label={label} amount={`-${rp(refund.amount)}`} />
                );
              })}
            </>
          ) : paidWith.length > 1 && sale.status !== "Void" ? (
            paidWith.map(({ method, amount }) => (
              <TotalRow key={method} label={methodName(method)} amount={amount} />
            ))
          ) : (
            <TotalRow label={t("hist_pay_method")} amount={paymentLabel(sale)} />
          )}
          <TotalRow label={t("hist_mode")} amount={mode} />
          <TotalRow label={t("c_table")} amount={table ?? "-"} />
          {customer ? <TotalRow label={t("bill_customer")} amount={customer} /> : null}
          <TotalRow label={t("c_cashier")} amount={cashier} />
        </View>
        <View style={[styles.lines, styles.torn, styles.part]}>
          {items.map((line, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a dish may stand there twice, and the lines never move
            <Line key={index} line={line} />
          ))}
        </View>
      </View>
      <View style={[styles.rows, styles.torn]}>
        <TotalRow label={t("hist_qty")} amount={`${pieceCount} ${t("hist_items")}`} />
        <TotalRow strong label={t("c_subtotal")} amount={sums.subtotal} />
        {chargeRows(sums, service).map((row) => (
          <TotalRow key={row.label} {...row} />
        ))}
      </View>
    </>
  );
}

/**
 * Returns the sale's payments and refunds. null until they are loaded, and if nothing was refunded
 * or the sale isn't stored on this device. After a void, the cashier reads here how much to pay
 * out.
 */
function usePaymentsAndRefunds(sale: HistoryTxn): PaymentsAndRefunds | null {
  const [found, setFound] = useState<{ no: string; changed: PaymentsAndRefunds | null }>();
  const { no, isForeign } = sale;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the sale is another one once it was voided
  useEffect(() => {
    if (isForeign) return;
    return whenLoaded(loadPaymentsAndRefunds(no), (changed) => setFound({ no, changed }));
  }, [sale]);
  return found?.no === no && !isForeign ? found.changed : null;
}

function Line({ line }: { line: HistoryLine }) {
  const { t } = useLang();
  const { name, qty, note, discount = 0 } = line;
  const ink = qty > 0 ? colors.text : colors.muted;
  return (
    <View style={styles.line}>
      <AppText weight="bold" size={15} color={ink} style={styles.qty}>
        {qty}
      </AppText>
      <View style={styles.dish}>
        <AppText weight="semibold" size={15} color={ink}>
          {name}
        </AppText>
        {note ? (
          <AppText size={13} color={colors.muted}>
            {note}
          </AppText>
        ) : null}
        {discount > 0 ? (
          <MoneyText
            text={`${t("rc_incl_discount")} ${rp(discount)}`}
            size={13}
            color={colors.muted}
          />
        ) : null}
      </View>
      <Money amount={lineAmount(line)} weight="semibold" size={15} color={ink} />
    </View>
  );
}

const styles = StyleSheet.create({
  head: { flexDirection: "row", alignItems: "flex-start", gap: 8 },
  title: { flex: 1, lineHeight: 22 },
  number: { lineHeight: 18 },
  // In a wide sheet, the dishes are beside the other facts, so that they are visible without
  // scrolling.
  parts: { flexDirection: "row", flexWrap: "wrap", columnGap: 24, rowGap: 12 },
  part: { flexGrow: 1, flexShrink: 1, flexBasis: 300 },
  rows: { gap: 4 },
  torn: { paddingTop: 12, borderTopWidth: 1, borderStyle: "dashed", borderColor: colors.stroke },
  lines: { gap: 10 },
  line: { flexDirection: "row", gap: 8 },
  qty: { width: 24 },
  dish: { flex: 1, gap: 2 },
});
