/*
 * Builds the card tab's content and button from the payment's amounts and three pieces of local
 * state. The chosen card and the typed code go to the payment's close call, and the button stays
 * disabled until the code is complete. The state belongs to the component that calls the hook, not
 * to the panel, so a typed code outlasts a panel that is taken off the screen.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { CARDS } from "../../shop/sales/methodLabel";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { SegmentedControl } from "../../ui/ChoiceChips";
import { Dialog } from "../../ui/Dialog";
import { AppInput } from "../../ui/Input";
import { MoneyText } from "../../ui/Money";
import { TextLink } from "../../ui/TextLink";
import { colors, radius, rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { isPaymentDisabled, type PayTabView } from "./payTab";
import type { OngoingPayment } from "./useOngoingPayment";

/**
 * Used both to cut the input and to decide whether the code is complete. With two different
 * numbers, a shorter cut would keep the button disabled for good.
 */
const CODE_DIGITS = 6;
type CardId = (typeof CARDS)[number]["id"];

/**
 * The tab for cards that are charged on the bank's machine beside the till. The cashier types the
 * approval code from its receipt.
 */
export function useCardTab(pay: OngoingPayment): PayTabView {
  const { t } = useLang();
  const [card, setCard] = useState<CardId>("kredit-bca");
  // Holds digits only, at most six: typing "12-34 567" stores "123456".
  const [code, setCode] = useState("");
  const [isGuideOpen, setIsGuideOpen] = useState(false);
  // The tab shows what is still open, not the whole bill: with 100,000 due and 40,000 already
  // paid, the text and the button say 60,000. due only serves to disable the button when there is
  // nothing to pay.
  const { due, remaining } = pay.amounts;
  const nameOf = (id: CardId) => CARDS.find((each) => each.id === id)?.name ?? "";
  const isReady = code.length === CODE_DIGITS;
  return {
    title: t("pay_card_title"),
    panel: (
      <>
        <SegmentedControl
          choices={CARDS.map(({ id }) => id)}
          labelOf={nameOf}
          chosen={card}
          onChoose={setCard}
        />
        <View style={styles.info}>
          <MoneyText text={`${nameOf(card)} - ${rp(remaining)}`} weight="bold" size={18} />
          <AppText color={colors.muted} style={styles.words}>
            {t("pay_card_info")}
          </AppText>
          <MoneyText
            text={`${fillPlaceholders(t("pay_locked"), { t: rp(remaining) })} · ${t("pay_locked_badge")}`}
            size={13}
            color={colors.muted}
          />
        </View>
        <AppInput
          label={t("pay_approval")}
          placeholder={t("pay_approval_ph")}
          inputMode="numeric"
          value={code}
          onChangeText={(text) => setCode(text.replace(/\D/g, "").slice(0, CODE_DIGITS))}
          right={
            code ? <TextLink title={t("editAction")} onPress={() => setCode("")} /> : undefined
          }
        />
        <TextLink
          title={`${t("pay_edc_guide")} ›`}
          color={colors.blueDark}
          onPress={() => setIsGuideOpen(true)}
          style={styles.guide}
        />
        {isGuideOpen ? (
          <Dialog title={t("edc_title")} onClose={() => setIsGuideOpen(false)}>
            <AppText size={15} style={styles.steps}>
              {t("edc_steps")}
            </AppText>
            <AppButton title={t("c_close")} onPress={() => setIsGuideOpen(false)} />
          </Dialog>
        ) : null}
      </>
    ),
    hint: isReady ? "" : t("pay_need_approval"),
    pay: {
      title: `${fillPlaceholders(t("pay_cash_pay"), { t: rp(remaining) })} ›`,
      disabled: isPaymentDisabled(pay) || !isReady || due === 0,
      // Passes no amount, only the card's id and the code, so the sum to book is left to
      // pay.close.
      press: () => pay.close({ method: card, approvalCode: code }),
    },
  };
}

const styles = StyleSheet.create({
  info: { gap: 4, padding: 16, borderRadius: radius.lg, backgroundColor: colors.bg },
  words: { lineHeight: 20 },
  guide: { alignItems: "flex-start" },
  steps: { marginVertical: 16, lineHeight: 24 },
});
