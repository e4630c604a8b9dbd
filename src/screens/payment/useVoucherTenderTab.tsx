/*
 * Builds the payment tab in which a guest pays with a voucher code: its panel, the hint under it
 * and the two actions "pay" and "add". Both actions run the same check, which first has the code
 * validated and then either closes the sale with the voucher or adds it as one tender. What the
 * user types is state of the tab, while the bill and its amounts belong to the ongoing payment.
 * That payment is read again after the wait, so the answer is applied to the amounts of that
 * moment.
 */
import { useRef, useState } from "react";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { formatTypedAmount, readTypedAmount } from "../../base/money/typedAmount";
import { checkUnusedCode } from "../../shop/payment/codeOnBill";
import { OTHER_TENDERS } from "../../shop/payment/tenderChoices";
import { validateVoucherCode } from "../../shop/vouchers/voucherRoutes";
import { AppText } from "../../ui/AppText";
import { SegmentedControl } from "../../ui/ChoiceChips";
import { AppInput } from "../../ui/Input";
import { NoticeBand } from "../../ui/NoticeBand";
import { colors, rp } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { isPaymentDisabled, type PayTabView } from "./payTab";
import type { OngoingPayment } from "./useOngoingPayment";

type TenderKind = (typeof OTHER_TENDERS)[number];

const MIN_CODE_LENGTH = 3;

/**
 * The tab for vouchers that are worth money. Each code can be used once for a sale, and pays at
 * most its value.
 */
export function useVoucherTenderTab(pay: OngoingPayment): PayTabView {
  const { t } = useLang();
  // The initializer runs on the first render only, so a later change of the bill's method doesn't
  // override the user's choice. A method that matches none of the tenders selects "Lainnya".
  const [kind, setKind] = useState<TenderKind>(
    () => OTHER_TENDERS.find((each) => each.toLowerCase() === pay.bill.method) ?? "Lainnya",
  );
  const [typedCode, setTypedCode] = useState("");
  const [typedAmount, setTypedAmount] = useState("");
  const [message, setMessage] = useState("");
  const [isChecking, run] = useBusy();
  const code = typedCode.trim();
  const typed = readTypedAmount(typedAmount);
  // The amount due may change while a code is checked.
  const latest = useRef(pay);
  latest.current = pay;

  const payWithVoucher = (closes: boolean) =>
    run(async () => {
      const showRefusal = (minSpend: number) =>
        setMessage(fillPlaceholders(t("pay_tender_invalid"), { m: rp(minSpend) }));
      setMessage(t("pay_tender_checking"));
      // Has to be taken before the request. If the function it returns says no afterwards, the
      // answer is dropped and only the message is cleared.
      const isStillWanted = latest.current.watch();
      // A failed request becomes null, which ends in the same refusal as an invalid code, with a
      // minimum spend of 0.
      const check = await checkUnusedCode(
        code,
        () => latest.current,
        () => validateVoucherCode(code, latest.current.amounts.due),
      ).catch(() => null);
      if (!isStillWanted()) return setMessage("");
      if (check === "used") return setMessage(fillPlaceholders(t("vou_is_used"), { k: code }));
      const latestPay = latest.current;
      // The minimum spend is compared again with the amount due after the wait. With a minimum of
      // 50,000 and 40,000 due, even a valid code is refused.
      if (!check?.ok || latestPay.amounts.due < check.minSpend)
        return showRefusal(check?.minSpend ?? 0);
      setMessage("");
      // Typing 100,000 for a voucher worth 75,000 while 60,000 remains gives 60,000.
      const amount = Math.min(typed, check.amount, latestPay.amounts.remaining);
      const method = kind.toLowerCase();
      const voucher = { method, approvalCode: code, voucherCode: code };
      // "Pay" closes the sale only if the voucher covers the rest. With 89,200 remaining and a
      // voucher of 50,000, it adds a tender just as "add" does.
      if (closes && latestPay.amounts.due > 0 && amount >= latestPay.amounts.remaining) {
        return latestPay.close(voucher);
      }
      latestPay.addTender({ ...voucher, label: `${kind} ${code}`, amount });
      // An empty code is shorter than MIN_CODE_LENGTH, so both buttons stay disabled until another
      // code is typed.
      setTypedCode("");
      setTypedAmount("");
    });

  const { remaining, due } = pay.amounts;
  const isDisabled =
    isPaymentDisabled(pay) || isChecking || code.length < MIN_CODE_LENGTH || typed === 0;
  const labelOf = (each: TenderKind) => (each === "Lainnya" ? t("suc_m_lainnya") : each);
  return {
    title: t("pay_tender_title"),
    panel: (
      <>
        <SegmentedControl
          choices={OTHER_TENDERS}
          labelOf={labelOf}
          chosen={kind}
          onChoose={setKind}
        />
        <AppInput
          label={fillPlaceholders(t("pay_tender_code"), { k: labelOf(kind) })}
          placeholder={t("pay_tender_code_ph")}
          autoCapitalize="characters"
          value={typedCode}
          onChangeText={(text) => setTypedCode(text.toUpperCase())}
        />
        <AppInput
          label={t("pay_tender_amt")}
          placeholder="0"
          inputMode="decimal"
          value={formatTypedAmount(typedAmount)}
          onChangeText={setTypedAmount}
        />
        {message ? <NoticeBand tone={isChecking ? "amber" : "red"} text={message} /> : null}
        <AppText size={13} color={colors.muted}>
          {t("pay_tender_burn")}
        </AppText>
      </>
    ),
    hint:
      typed > remaining && remaining > 0
        ? fillPlaceholders(t("pay_clamped"), { s: rp(remaining) })
        : "",
    pay: {
      title: isChecking
        ? t("pay_tender_checking")
        : `${fillPlaceholders(t("pay_cash_pay"), { t: rp(Math.min(typed, remaining)) })} ›`,
      disabled: isDisabled || due === 0,
      press: () => payWithVoucher(true),
    },
    add: { disabled: isDisabled, press: () => payWithVoucher(false) },
  };
}
