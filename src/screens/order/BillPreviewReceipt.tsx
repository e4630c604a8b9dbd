import { StyleSheet, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { fmtClockHM } from "../../base/time/format";
import type { BillPreviewParams, PaymentParts } from "../../shop/orders/params";
import { discountOnWholeBill, shopTitle, sumOfLines } from "../../shop/payment/billPreview";
import type { PayBill } from "../../shop/payment/payBill";
import { sumOfSplits } from "../../shop/payment/splitTenders";
import { chargeLabel, serviceRowLabel } from "../../shop/receipt/charges";
import { getServiceConfig, SERVICE_LEGACY } from "../../shop/sales/billSettings";
import { itemTotal } from "../../shop/sales/cartLine";
import { FEES } from "../../shop/sales/guestsAndCharges";
import { methodLabel } from "../../shop/sales/methodLabel";
import { AppText } from "../../ui/AppText";
import { joinTexts } from "../../ui/joinTexts";
import { TotalRow } from "../../ui/TotalRow";
import { colors, rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { useRequest } from "../../ui/useRequest";

/** Shown in place of the order number if the route's parameters don't have it in `no`. */
export const PREVIEW_LABEL = "Pratinjau / Preview";

type BillPreviewReceiptProps = {
  bill: PayBill;
  params: BillPreviewParams;
  /** What guests have already paid of the bill, by method. */
  paidWith?: PaymentParts | undefined;
};

/** Shows the bill in the form of a receipt. */
export function BillPreviewReceipt({ bill, params, paidWith = [] }: BillPreviewReceiptProps) {
  const { t, lang } = useLang();
  const [service] = useRequest(getServiceConfig);
  const { items: lines, total, charges, delivery, voucher } = bill;
  const { customer, memberId } = params;
  const discount = discountOnWholeBill(bill);
  const serviceName = serviceRowLabel(
    { charges: { service: charges.service, discount }, subtotal: sumOfLines(lines) },
    service ?? SERVICE_LEGACY,
  );
  const renderRow = (label: string, amount: number) =>
    amount === 0 ? null : <TotalRow key={label} label={label} amount={amount} />;
  return (
    <View style={styles.bill}>
      <View style={styles.head}>
        <AppText weight="bold" size={17} style={styles.centred}>
          {shopTitle(params.shopName)}
        </AppText>
        {params.shopAddr ? (
          <AppText color={colors.muted} style={styles.centred}>
            {params.shopAddr}
          </AppText>
        ) : null}
        <AppText size={13} color={colors.muted} style={styles.centred}>
          {joinTexts([
            params.no || PREVIEW_LABEL,
            params.table,
            params.cashier,
            fmtClockHM(new Date(), lang),
          ])}
        </AppText>
      </View>
      <View>
        {lines.map((line, index) => (
          <TotalRow
            // biome-ignore lint/suspicious/noArrayIndexKey: the lines keep their places
            key={index}
            label={`${line.qty}× ${line.name}`}
            amount={itemTotal(line)}
          />
        ))}
      </View>
      <View style={styles.sums}>
        <TotalRow label={t("c_subtotal")} amount={sumOfLines(lines)} />
        {discount > 0 ? (
          <TotalRow
            isLess
            label={t("discount") + (voucher?.code ? ` (${voucher.code})` : "")}
            amount={`-${rp(discount)}`}
          />
        ) : null}
        {renderRow(t("taxIncl"), charges.tax)}
        {FEES.map((name) => renderRow(chargeLabel(t, name, serviceName), charges[name]))}
        {renderRow(t("deliveryFee"), Math.max(0, delivery.ongkir - delivery.ongkirCut))}
        {renderRow(t("rounding"), charges.rounding)}
      </View>
      <TotalRow strong size={20} label={t("bill_total")} amount={total} />
      {paidWith.length > 0 ? (
        <View>
          {paidWith.map(({ method, amount }) => (
            <TotalRow key={method} label={methodLabel(method, t)} amount={amount} />
          ))}
          <TotalRow strong label={t("suc_remain")} amount={total - sumOfSplits(paidWith)} />
        </View>
      ) : null}
      {memberId || customer ? (
        <AppText weight="medium" style={styles.centred}>
          {memberId
            ? fillPlaceholders(t("bill_member_line"), {
                m: memberId,
                c: customer ? ` · ${customer}` : "",
              })
            : customer}
        </AppText>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  bill: { gap: 12 },
  head: { gap: 2 },
  centred: { textAlign: "center" },
  sums: { paddingTop: 10, borderTopWidth: 1, borderColor: colors.line },
});
