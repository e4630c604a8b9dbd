import { useState } from "react";
import { StyleSheet, TouchableOpacity, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { tCur } from "../../base/i18n/lookup";
import { formatTypedAmount, limitTo12Digits, readTypedAmount } from "../../base/money/typedAmount";
import { tillBlockText } from "../../shop/drawer/tillBlock";
import type { MemberEntry } from "../../shop/members/memberList";
import { persistDeposit } from "../../shop/members/topUp";
import { AmountField } from "../../ui/AmountField";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Foot, FootPair } from "../../ui/Foot";
import { Clock } from "../../ui/icons";
import { MoneyText } from "../../ui/Money";
import { NoticeBand } from "../../ui/NoticeBand";
import { Sheet, SheetPage } from "../../ui/Sheet";
import { colors, numGrouping, radius, rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { QueuedTopUpNotice } from "./QueuedTopUpNotice";
import { topUpAmounts } from "./TopUpFields";

/** How many suggested amounts fit into a row. The full form shows all of them. */
const MAX_CHIPS = 4;

type QuickTopUpProps = {
  member: MemberEntry;
  /** The typed amount. It stays if the sheet is closed. */
  typed: string;
  onType: (typed: string) => void;
  busy: boolean;
  run: (work: () => Promise<unknown>) => Promise<void>;
  onClose: () => void;
  onFullForm: () => void;
  /** Called when the backend has accepted the top-up. */
  onPaidIn: (amount: number) => void;
};

/** Tops up a member's deposit with cash. */
export function QuickTopUp(props: QuickTopUpProps) {
  const { member, typed, onType, busy, run, onClose, onFullForm, onPaidIn } = props;
  const { t } = useLang();
  const [message, setMessage] = useState<{ text: string; isPending?: boolean } | null>(null);

  const { chips, least } = topUpAmounts();
  const amount = readTypedAmount(typed);

  const change = (text: string) => {
    setMessage(null);
    onType(limitTo12Digits(text));
  };
  const save = async () => {
    const block = await tillBlockText();
    if (block) return setMessage({ text: block });
    if (amount < least)
      return setMessage({ text: fillPlaceholders(t("top_hint"), { m: rp(least) }) });
    setMessage(null);
    const { posted } = await persistDeposit({
      memberId: member.id,
      amount,
      method: "Tunai",
      note: "Deposit cepat Member",
    });
    // Empties the field even if the top-up is still queued. Otherwise another press would pay in
    // the same amount again.
    onType("");
    if (posted) return onPaidIn(amount);
    setMessage({
      text: fillPlaceholders(t("mem_topup_pending"), { n: rp(amount) }),
      isPending: true,
    });
  };

  return (
    <Sheet title={t("mem_quick_title")} onClose={onClose}>
      <SheetPage
        title={t("mem_quick_title")}
        foot={
          <Foot>
            <FootPair>
              <View style={styles.row}>
                <AppButton
                  size="md"
                  variant="onNavy"
                  fullWidth={false}
                  disabled={busy}
                  title={t("c_cancel")}
                  onPress={onClose}
                  style={styles.cancel}
                />
                <AppButton
                  size="md"
                  variant="onNavy"
                  fullWidth={false}
                  disabled={busy}
                  title={`${t("mem_full_form")} ›`}
                  onPress={onFullForm}
                  style={styles.full}
                />
              </View>
              <AppButton
                size="xl"
                isOnNavy
                disabled={busy}
                title={t(busy ? "mem_topup_waiting" : "mem_quick_btn")}
                onPress={() => void run(save)}
                // Without an amount, the button looks disabled. It can still be pressed, and then
                // says what the smallest amount is.
                style={amount ? null : styles.pale}
                textStyle={amount ? null : styles.paleText}
              />
            </FootPair>
          </Foot>
        }
      >
        <View style={styles.content}>
          <MoneyText
            text={`${member.nama} - ${t("mem_balance")} ${rp(member.saldo)}`}
            size={15}
            style={styles.who}
          />
          <AppText weight="medium">{tCur("mem_nominal_label")}</AppText>
          <AmountField
            label={tCur("mem_nominal_label")}
            value={formatTypedAmount(typed)}
            onChangeText={change}
          />
          {busy || message?.isPending ? null : <QueuedTopUpNotice memberId={member.id} />}
          {message ? (
            <NoticeBand
              text={message.text}
              tone={message.isPending ? "amber" : "red"}
              icon={message.isPending ? Clock : undefined}
            />
          ) : null}
          <View style={styles.row}>
            {chips.slice(0, MAX_CHIPS).map((chip) => (
              <TouchableOpacity
                key={chip}
                accessibilityRole="button"
                disabled={busy}
                onPress={() => change(String(amount + chip))}
                style={styles.chip}
              >
                <AppText weight="semibold" size={15} color={colors.navyDark}>
                  {`+${numGrouping(chip)}`}
                </AppText>
              </TouchableOpacity>
            ))}
          </View>
        </View>
      </SheetPage>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  content: { gap: 10, paddingHorizontal: 4, paddingBottom: 4 },
  who: { lineHeight: 21 },
  row: { flexDirection: "row", gap: 8 },
  chip: {
    flex: 1,
    alignItems: "center",
    justifyContent: "center",
    height: 48,
    borderRadius: radius.lg,
    borderWidth: 1,
    borderColor: colors.stroke,
  },
  cancel: { flex: 1 },
  full: { flex: 2 },
  pale: { backgroundColor: `${colors.navyTint}33` },
  paleText: { color: colors.navyTint },
});
