import { useState } from "react";
import { StyleSheet, TouchableOpacity, View } from "react-native";
import { appAlert } from "../../base/alerts";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { withoutEmptyFields } from "../../base/withoutEmptyFields";
import type { PayParams } from "../../shop/orders/params";
import { toPayParams } from "../../shop/payment/payBill";
import { filterOnlineWallets, PAYMENT_METHODS_DEFAULT } from "../../shop/posConfig/paymentMethods";
import { getPaymentMethods } from "../../shop/posConfig/posSettings";
import { WALLETS } from "../../shop/sales/wallets";
import { AppText } from "../../ui/AppText";
import { ChosenMark } from "../../ui/ChosenMark";
import { AppInput } from "../../ui/Input";
import { colors, radius, rp, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { useRequest } from "../../ui/useRequest";
import { openRoute } from "../navigation";
import { isPaymentDisabled, type PayTabView } from "./payTab";
import type { OngoingPayment } from "./useOngoingPayment";

type Wallet = (typeof WALLETS)[number];

const MIN_OVO_DIGITS = 9;
const MAX_OVO_DIGITS = 14;

const loadMethods = () => getPaymentMethods().catch(() => PAYMENT_METHODS_DEFAULT);

/**
 * The e-wallets that the merchant accepts. The default ones apply until the settings are read, and
 * if they can't be read.
 */
export function useWallets(): readonly Wallet[] {
  const [methods] = useRequest(loadMethods);
  return filterOnlineWallets([...WALLETS], methods ?? PAYMENT_METHODS_DEFAULT);
}

/**
 * The tab for e-wallets. QRIS opens a screen of its own. `params`: the payment screen's route
 * parameters.
 */
export function useOnlineTab(pay: OngoingPayment, params: PayParams): PayTabView {
  const { t } = useLang();
  const wide = useIsWide();
  const wallets = useWallets();
  const [chosen, setChosen] = useState(() => WALLETS.find(({ id }) => id === pay.bill.method));
  const [phone, setPhone] = useState("");
  const wallet = wallets.find((each) => each === chosen);
  const { due, remaining } = pay.amounts;
  const isReady = wallet !== undefined && (wallet.id !== "ovo" || phone.length >= MIN_OVO_DIGITS);

  const press = () => {
    if (wallet?.id === "qris") {
      const showFailure = () => appAlert(t("pay_issue_fail"));
      void pay.begin("storing", () => openQris(pay, params).catch(showFailure));
    } else if (wallet) pay.close({ method: wallet.id });
  };
  return {
    title: t("pay_online_title"),
    panel: (
      <>
        <View accessibilityRole="radiogroup" style={styles.wallets}>
          {wallets.map((each) => {
            const isChosen = each === wallet;
            return (
              <TouchableOpacity
                key={each.id}
                accessibilityRole="radio"
                aria-checked={isChosen}
                activeOpacity={0.7}
                onPress={() => setChosen(each)}
                style={[styles.wallet, wide && styles.wide, isChosen && styles.chosen]}
              >
                <AppText weight="bold" size={20} color={colors.navy}>
                  {each.name}
                </AppText>
                {isChosen ? <ChosenMark /> : null}
              </TouchableOpacity>
            );
          })}
        </View>
        {wallet?.id === "ovo" ? (
          <>
            <AppInput
              label={t("pay_ovo_label")}
              placeholder={t("pay_ovo_ph")}
              inputMode="tel"
              value={phone}
              onChangeText={(text) => setPhone(text.replace(/\D/g, "").slice(0, MAX_OVO_DIGITS))}
            />
            <AppText size={13} color={colors.muted}>
              {t("pay_ovo_hint")}
            </AppText>
          </>
        ) : null}
      </>
    ),
    hint: wallet ? "" : t("pay_pick_wallet"),
    pay: {
      title: wallet
        ? `${fillPlaceholders(t("pay_via"), { t: rp(remaining), w: wallet.name })} ›`
        : fillPlaceholders(t("pay_pick_method"), { t: rp(remaining) }),
      disabled: isPaymentDisabled(pay) || !isReady || due === 0,
      press,
    },
  };
}

/** Saves the order, and opens the QRIS screen for the amount that is still due. */
async function openQris(pay: OngoingPayment, params: PayParams): Promise<void> {
  const { bill, amounts, state } = pay;
  const { discount, delivery, tip, voucherCode, remaining: total } = amounts;
  const isStillWanted = pay.watch();
  const savedOrder = await pay.keepOrder();
  if (!isStillWanted()) return;
  // Gives the payment screen the number under which the order was saved. If the cashier returns and
  // takes the money in another way, the payment still belongs to the same order.
  if (params.salesNum !== savedOrder.salesNum)
    openRoute("Pay", { ...params, salesNum: savedOrder.salesNum });
  openRoute("Qris", {
    ...toPayParams({ ...bill, ...savedOrder, total, discount, delivery, tip }),
    ...withoutEmptyFields({ voucherCode }),
    ...(state.tenders.length > 0 && { splits: state.tenders }),
  });
}

const styles = StyleSheet.create({
  wallets: { flexDirection: "row", flexWrap: "wrap", gap: 10 },
  wallet: {
    flexGrow: 1,
    flexBasis: "45%",
    height: 72,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: radius.input,
    borderWidth: 1,
    borderColor: colors.stroke,
    backgroundColor: colors.card,
  },
  wide: { flexBasis: "30%", height: 100 },
  chosen: { borderWidth: 2, borderColor: colors.navy, backgroundColor: colors.paleBlue },
});
