import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from "react";
import { StyleSheet, View } from "react-native";
import { askForConfirmation } from "../../base/alerts";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { discountOnWholeBill } from "../../shop/payment/billPreview";
import { checkUnusedCode } from "../../shop/payment/codeOnBill";
import { cashToReturnText } from "../../shop/payment/collected";
import type { PayBill } from "../../shop/payment/payBill";
import { checkPayVoucher } from "../../shop/payment/payVoucher";
import { isOngkirVoucher } from "../../shop/vouchers/appliedVoucher";
import { AppButton } from "../../ui/Button";
import { AppInput } from "../../ui/Input";
import { Ticket } from "../../ui/icons";
import { joinTexts } from "../../ui/joinTexts";
import { NoticeBand } from "../../ui/NoticeBand";
import { rp } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { openRoute } from "../navigation";
import type { OngoingPayment } from "./useOngoingPayment";

const MIN_CODE_LENGTH = 3;

/**
 * Returns the payment screen's voucher section: the voucher that the bill has, or a field for a
 * code. null if no voucher can be added. A typed code survives a rotation of the tablet.
 */
export function usePayVoucher(pay: OngoingPayment, isAllowed: boolean): ReactNode {
  const { t } = useLang();
  const { bill, state, amounts, setVoucher } = pay;
  // More money may be taken while a code is checked. So the newest state is read afterwards.
  const latest = useRef(pay);
  latest.current = pay;
  const [isOpen, setIsOpen] = useState(false);
  const [code, setCode] = useState("");
  const [message, setMessage] = useState("");
  const [isChecking, run] = useBusy();

  const applyVoucher = () =>
    run(async () => {
      const wanted = code.trim().toUpperCase();
      if (wanted.length < MIN_CODE_LENGTH) return;
      setMessage(t("pay_voucher_checking"));
      const check = await checkUnusedCode(
        wanted,
        () => latest.current,
        () => checkPayVoucher(wanted, bill),
      ).catch(() => null);
      if (check === "used") return setMessage(fillPlaceholders(t("vou_is_used"), { k: wanted }));
      if (!check?.ok) {
        return setMessage(
          fillPlaceholders(t("pay_voucher_invalid"), { m: rp(check?.minSpend ?? 0) }),
        );
      }
      latest.current.setVoucher(check.voucher);
      setMessage("");
      setIsOpen(false);
    });

  /**
   * Checks a voucher again that was stored with the payment, if the bill's total has changed since.
   * The voucher gets its new amount, or is removed if the bill is now too small for it. In any
   * other case it stays as it is, because the device may be offline.
   */
  const checkStoredVoucher = useEffectEvent(async () => {
    const { voucher, voucherFor } = state;
    if (!voucher || voucherFor === bill.total) return;
    const isStillWanted = pay.watch();
    const check = await checkPayVoucher(voucher.code, bill);
    const latestPay = latest.current;
    // Once money was taken together with the voucher, the voucher stays.
    const isOpen = latestPay.state.voucher === voucher && latestPay.state.tenders.length === 0;
    if (!isStillWanted() || !isOpen) return;
    if (check.ok) return latestPay.setVoucher(check.voucher);
    if (check.minSpend === 0) return;
    latestPay.setVoucher(null);
    setCode(voucher.code);
    setMessage(fillPlaceholders(t("pay_voucher_invalid"), { m: rp(check.minSpend) }));
  });
  useEffect(() => void checkStoredVoucher(), []);

  /**
   * Opens the list of vouchers, where the cashier puts one on the order. The payment then starts
   * again from the beginning: the tip and the payments that were entered are deleted, after a
   * confirmation.
   */
  const openVoucherList = async () => {
    const isEntered = amounts.tip > 0 || state.tenders.length > 0;
    const warning = joinTexts([t("pay_voucher_leaves"), cashToReturnText(state)], "\n");
    if (
      isEntered &&
      !(await askForConfirmation(t("pay_voucher_add"), warning, t("pay_voucher_pick")))
    )
      return;
    setIsOpen(false);
    await pay.forget();
    openRoute("Voucher");
  };

  if (state.voucher) {
    return (
      <NoticeBand
        tone="green"
        text={`${fillPlaceholders(t("pay_voucher_on"), { d: rp(state.voucher.amount) })}  ✕`}
        onPress={() => {
          setVoucher(null);
          setCode("");
        }}
      />
    );
  }
  if (bill.voucher?.code)
    return <NoticeBand tone="green" icon={Ticket} text={describeOrderVoucher(bill, t)} />;
  if (bill.isShare || !isAllowed) return null;
  return (
    <View style={styles.all}>
      <NoticeBand icon={Ticket} text={t("pay_voucher_add")} onPress={() => setIsOpen(!isOpen)} />
      {isOpen ? (
        <View style={styles.row}>
          <View style={styles.code}>
            <AppInput
              autoFocus
              accessibilityLabel={t("pay_voucher_ph")}
              placeholder={t("pay_voucher_ph")}
              autoCapitalize="characters"
              value={code}
              onChangeText={setCode}
              onSubmitEditing={applyVoucher}
              boxStyle={styles.field}
            />
          </View>
          <AppButton
            variant="navy"
            size="md"
            fullWidth={false}
            disabled={isChecking}
            title={isChecking ? "…" : t("pay_voucher_use")}
            onPress={applyVoucher}
            style={styles.button}
          />
          <AppButton
            variant="secondary"
            size="md"
            fullWidth={false}
            title={`${t("pay_voucher_pick")} ›`}
            onPress={openVoucherList}
            style={styles.button}
          />
        </View>
      ) : null}
      {message ? <NoticeBand tone={isChecking ? "amber" : "red"} text={message} /> : null}
    </View>
  );
}

type Translate = ReturnType<typeof useLang>["t"];

/** Describes the order's voucher. Leaves out its amount if the bill is too small for it. */
function describeOrderVoucher(bill: PayBill, t: Translate): string {
  const { voucher, delivery } = bill;
  if (!voucher) return "";
  const amount = isOngkirVoucher(voucher) ? delivery.ongkirCut : discountOnWholeBill(bill);
  return amount > 0
    ? joinTexts([fillPlaceholders(t("pay_voucher_on"), { d: rp(amount) }), voucher.code])
    : `${t("ok_voucher")} ${voucher.code}`;
}

const styles = StyleSheet.create({
  all: { gap: 8 },
  row: { flexDirection: "row", gap: 8 },
  code: { flex: 1 },
  field: { height: 48, paddingHorizontal: 14 },
  button: { height: 48, minWidth: 72 },
});
