import { StyleSheet, View } from "react-native";
import {
  type ChargeName,
  chargeRows,
  LOWER_RECEIPT_CHARGES,
  UPPER_RECEIPT_CHARGES,
} from "../../shop/receipt/charges";
import type { Receipt } from "../../shop/receipt/receipt";
import { formatSignedMoney, shareRows } from "../../shop/receipt/toReceiptMessage";
import type { ServiceConfig } from "../../shop/sales/billSettings";
import { paymentPartLabel, refundLabelBelowPayments } from "../../shop/voids/refunds";
import { AppText } from "../../ui/AppText";
import { MoneyText } from "../../ui/Money";
import { colors, rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { ReceiptDivider, ReceiptRow } from "./ReceiptRow";

/** The content of a receipt on the screen, from the shop's name to the footer. */
export function ReceiptContent({ receipt, service }: { receipt: Receipt; service: ServiceConfig }) {
  const { t } = useLang();
  const { cash, total } = receipt;
  const renderFact = (label: string, text: string) =>
    text ? <ReceiptRow label={label} amount={text} /> : null;
  const renderCharges = (order: readonly ChargeName[]) =>
    chargeRows(receipt, service, order).map(({ label, amount }, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: a label may be empty
      <ReceiptRow key={index} label={label} amount={amount} />
    ));
  return (
    <>
      <ReceiptHead receipt={receipt} />
      <ReceiptDivider />
      {receipt.lines.map(({ name, qty, amount, modifiers, discount }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a dish may stand there twice
        <View key={index}>
          <ReceiptRow weight="semibold" label={`${qty}x ${name}`} amount={rp(amount)} />
          {modifiers.map((modifier) => (
            <Detail key={modifier.name} text={`+ ${modifier.name}  ${rp(modifier.amount)}`} />
          ))}
          {discount > 0 ? <Detail text={`${t("rc_incl_discount")}  ${rp(discount)}`} /> : null}
        </View>
      ))}
      <View style={styles.sums}>
        <ReceiptRow
          weight="semibold"
          label={t("c_subtotal")}
          amount={formatSignedMoney(receipt.subtotal)}
        />
        {renderCharges(UPPER_RECEIPT_CHARGES)}
        {renderFact(t("rc_approval"), receipt.approval)}
        {renderFact(t("rc_terminal"), receipt.cardTerminal)}
        {renderFact(t("mem_title"), receipt.member)}
        {renderCharges(LOWER_RECEIPT_CHARGES)}
      </View>
      <ReceiptDivider />
      <ReceiptRow
        weight="bold"
        size={20}
        label={t("c_total").toUpperCase()}
        amount={formatSignedMoney(total)}
      />
      {receipt.payments.map((paid) => {
        const label = paymentPartLabel(paid, t);
        return <ReceiptRow key={label} label={label} amount={formatSignedMoney(paid.amount)} />;
      })}
      {shareRows(receipt.shares).map((row) => (
        <ReceiptRow key={row.label} {...row} />
      ))}
      {receipt.rest > 0 ? (
        <ReceiptRow weight="semibold" label={t("suc_remain")} amount={rp(receipt.rest)} />
      ) : null}
      <VoidedLines voided={receipt.voided} />
      {cash ? <ReceiptRow label={t("rc_cashin")} amount={rp(cash.received)} /> : null}
      <ReceiptRow weight="semibold" label={t("rc_change")} amount={rp(cash?.change ?? 0)} />
      {receipt.refunds.map((refund) => {
        const label = refundLabelBelowPayments(refund, t);
        return <ReceiptRow key={label} label={label} amount={formatSignedMoney(-refund.amount)} />;
      })}
      <ReceiptDivider />
      <AppText style={styles.centred}>{t("rc_thanks")}</AppText>
      {receipt.footer ? (
        <AppText size={13} style={styles.centred}>
          {receipt.footer}
        </AppText>
      ) : null}
    </>
  );
}

/** A small row below a dish, for an option or a discount that its amount includes. */
function Detail({ text }: { text: string }) {
  return <MoneyText text={text} size={13} color={colors.muted} style={styles.detail} />;
}

function ReceiptHead({ receipt }: { receipt: Receipt }) {
  const { t } = useLang();
  const { no, shownMode, shopAddr, cashier, date, time } = receipt;
  const details = [
    shopAddr,
    `No: ${no}    ${withoutLineBreaks(shownMode)}`,
    cashier,
    `${date} · ${time}`,
  ];
  const renderHeading = (text: string) => (
    <AppText weight="bold" size={15} color={colors.red} style={styles.centred}>
      {text}
    </AppText>
  );
  return (
    <>
      {receipt.isVoided || receipt.voided ? renderHeading(t("rc_void_title")) : null}
      {receipt.isUnpaid ? renderHeading(t("rc_unpaid")) : null}
      <AppText weight="bold" size={20} style={[styles.centred, styles.shop]}>
        {receipt.shopName}
      </AppText>
      {details.filter(Boolean).map((detail) => (
        <AppText key={detail} size={13} style={styles.centred}>
          {detail}
        </AppText>
      ))}
    </>
  );
}

const withoutLineBreaks = (phrase: string) => phrase.replaceAll(" ", "\u00a0");

function VoidedLines({ voided }: Pick<Receipt, "voided">) {
  const { t } = useLang();
  if (!voided) return null;
  return (
    <>
      <ReceiptDivider />
      <AppText weight="bold" size={15} style={styles.heading}>
        {t("rc_void_title")}
      </AppText>
      {voided.lines.map(({ name, qty, amount }, index) => (
        <ReceiptRow
          // biome-ignore lint/suspicious/noArrayIndexKey: a dish may stand there twice
          key={index}
          isStruck
          label={`${qty}x ${name}`}
          amount={`-${rp(amount)}`}
        />
      ))}
      {voided.reason ? (
        <AppText size={13} color={colors.muted} style={styles.heading}>
          {`${t("rc_void_reason")}: ${voided.reason}`}
        </AppText>
      ) : null}
      <ReceiptRow weight="semibold" label={t("rc_void_total")} amount={`-${rp(voided.total)}`} />
      <ReceiptDivider />
    </>
  );
}

const styles = StyleSheet.create({
  centred: { lineHeight: 19, textAlign: "center" },
  shop: { marginBottom: 2, lineHeight: 26 },
  detail: { paddingLeft: 24, lineHeight: 18 },
  sums: { marginTop: 8 },
  heading: { lineHeight: 22 },
});
