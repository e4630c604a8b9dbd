import { StyleSheet, View } from "react-native";
import { getTerminal } from "../../session/binding";
import type { SuccessParams } from "../../shop/orders/params";
import { chargeRows, receiptCharges } from "../../shop/receipt/charges";
import { paidShareParts } from "../../shop/receipt/receipt";
import { shareRows } from "../../shop/receipt/toReceiptMessage";
import { getServiceConfig, SERVICE_LEGACY } from "../../shop/sales/billSettings";
import { itemTotal } from "../../shop/sales/cartLine";
import { movesCash } from "../../shop/sales/isCash";
import { methodLabel } from "../../shop/sales/methodLabel";
import { AppText } from "../../ui/AppText";
import { joinTexts } from "../../ui/joinTexts";
import { colors, rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { useRequest } from "../../ui/useRequest";
import { getUserName } from "../home/headerNames";
import { ReceiptDivider, ReceiptRow } from "../printing/ReceiptRow";

type PaidReceiptProps = {
  success: SuccessParams;
  /**
   * The amount that is still due, if guests pay in parts. null until it is known, and if one
   * payment has paid the whole bill.
   */
  rest: number | null;
  memberLine: string;
};

/** The receipt as it is shown on the screen after the payment. */
export function PaidReceipt({ success, rest, memberLine }: PaidReceiptProps) {
  const { t } = useLang();
  const [service] = useRequest(getServiceConfig);
  const { items = [], total = 0, method = "", paidWith = [], cash = 0, change = 0 } = success;
  const { mode, table, customer, approvalCode, cardLast4, bank, terminal } = success;
  const subtotal = items.reduce((sum, line) => sum + itemTotal(line), 0);
  const tableAndCustomer = joinTexts([mode || t("title_dinein"), table, customer]);
  const renderRow = (label: string, amount: string, isStrong = false) =>
    amount ? (
      <ReceiptRow
        weight={isStrong ? "semibold" : undefined}
        isMuted={!isStrong}
        label={label}
        amount={amount}
      />
    ) : null;
  return (
    <>
      <AppText weight="bold" size={18} style={styles.centred}>
        {getTerminal().branchName || "Tamboru"}
      </AppText>
      <AppText color={colors.muted} style={styles.centred}>
        {`${t("c_cashier")} ${getUserName()} • ${tableAndCustomer}`}
      </AppText>
      <ReceiptDivider />
      {items.map((line, index) => (
        <ReceiptRow
          // biome-ignore lint/suspicious/noArrayIndexKey: a dish may stand there twice
          key={index}
          label={`${line.qty}x ${line.name}`}
          amount={rp(itemTotal(line))}
        />
      ))}
      {items.length > 0 ? (
        <View style={styles.apart}>{renderRow(t("c_subtotal"), rp(subtotal), true)}</View>
      ) : null}
      {chargeRows({ charges: receiptCharges(success), subtotal }, service ?? SERVICE_LEGACY).map(
        ({ label, amount }) => (
          <ReceiptRow isMuted key={label} label={label} amount={amount} />
        ),
      )}
      <ReceiptDivider />
      <ReceiptRow weight="bold" size={20} label={t("c_total").toUpperCase()} amount={rp(total)} />
      {renderRow(t("ok_method"), methodLabel(method, t))}
      {paidWith.map((paid) => (
        <ReceiptRow
          isMuted
          key={paid.method}
          label={methodLabel(paid.method, t)}
          amount={rp(paid.amount)}
        />
      ))}
      {shareRows(paidShareParts(success)).map((share) => (
        <ReceiptRow isMuted key={share.label} {...share} />
      ))}
      {rest === null ? null : renderRow(t("suc_remain"), rp(rest), true)}
      {renderRow(t("ok_approval"), joinTexts([approvalCode, cardLast4 && `••${cardLast4}`], " "))}
      {renderRow(t("ok_terminal"), joinTexts([bank, terminal]))}
      {renderRow(t("mem_title"), memberLine)}
      {movesCash(success) ? (
        <>
          {renderRow(t("ok_cashin"), rp(cash))}
          {renderRow(t("ok_change"), rp(change), true)}
        </>
      ) : null}
      <ReceiptDivider />
      <AppText color={colors.muted} style={styles.centred}>
        {t("ok_thanks")}
      </AppText>
    </>
  );
}

const styles = StyleSheet.create({
  centred: { lineHeight: 22, textAlign: "center" },
  apart: { marginTop: 8 },
});
