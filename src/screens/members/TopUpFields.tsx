import { StyleSheet, TouchableOpacity, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { tCur } from "../../base/i18n/lookup";
import { getCachedCurrency } from "../../base/money/currency";
import { readTypedAmount } from "../../base/money/typedAmount";
import { AppText } from "../../ui/AppText";
import { SegmentedControl } from "../../ui/ChoiceChips";
import { ChosenMark } from "../../ui/ChosenMark";
import { AppInput } from "../../ui/Input";
import { MoneyText } from "../../ui/Money";
import { MoneyInput } from "../../ui/MoneyInput";
import { Panel } from "../../ui/Panel";
import {
  colors,
  numGrouping,
  radius,
  rp,
  useHasSideColumn,
  useHasWideContent,
} from "../../ui/theme";
import { useLang } from "../../ui/useLang";

const AMOUNTS = {
  AUD: { chips: [20, 50, 100, 200, 500], least: 10 },
  IDR: { chips: [50_000, 100_000, 200_000, 500_000, 1_000_000], least: 10_000 },
};

/** The suggested top-up amounts and the smallest one allowed, in the branch's currency. */
export const topUpAmounts = () => AMOUNTS[getCachedCurrency().code === "AUD" ? "AUD" : "IDR"];

/** The payment methods for a top-up, by their names in the backend. */
export const TOP_UP_METHODS = {
  Tunai: "pay_method_cash",
  QRIS: "pay_method_qris",
  EDC: "pay_method_edc",
  Transfer: "pay_method_transfer",
} as const;

export type TopUpMethod = keyof typeof TOP_UP_METHODS;

const METHODS = Object.keys(TOP_UP_METHODS) as TopUpMethod[];

export type TopUpDraft = { typed: string; method: TopUpMethod; note: string };

export const EMPTY_TOP_UP: TopUpDraft = { typed: "", method: "Tunai", note: "" };

type TopUpFieldsProps = {
  draft: TopUpDraft;
  onChange: (draft: TopUpDraft) => void;
  isValid: boolean;
};

/** The fields for the amount and the payment method of a top-up. */
export function TopUpFields({ draft, onChange, isValid }: TopUpFieldsProps) {
  const { t } = useLang();
  const hasSideColumn = useHasSideColumn();
  const hasWideContent = useHasWideContent();
  const { chips, least } = topUpAmounts();
  const { typed, method, note } = draft;
  const amount = readTypedAmount(typed);
  const panelProps = { isSmall: !hasSideColumn, style: hasSideColumn ? null : styles.flat };
  return (
    <>
      <Panel {...panelProps} title={t("top_quick")}>
        <View accessibilityRole="radiogroup" style={styles.cards}>
          {chips.map((chip) => {
            const isChosen = chip === amount;
            return (
              <TouchableOpacity
                key={chip}
                accessibilityRole="radio"
                aria-checked={isChosen}
                activeOpacity={0.7}
                onPress={() => onChange({ ...draft, typed: String(chip) })}
                style={[styles.card, hasWideContent && styles.roomyCard, isChosen && styles.chosen]}
              >
                <AppText weight="bold" size={hasWideContent ? 24 : 17} color={colors.navy}>
                  {numGrouping(chip)}
                </AppText>
                {hasSideColumn && isChosen ? <ChosenMark /> : null}
              </TouchableOpacity>
            );
          })}
        </View>
        <MoneyInput
          label={tCur("top_custom_label")}
          typed={typed}
          onType={(next) => onChange({ ...draft, typed: next })}
        />
        {/* Its space is kept while the text is empty, so that nothing moves. */}
        <MoneyText
          text={isValid ? "" : fillPlaceholders(t("top_hint"), { m: rp(least) })}
          size={13}
          color={colors.muted}
          style={styles.hint}
        />
      </Panel>
      <Panel {...panelProps} title={t("top_method")}>
        <SegmentedControl
          choices={METHODS}
          labelOf={(each) => t(TOP_UP_METHODS[each])}
          chosen={method}
          onChoose={(chosen) => onChange({ ...draft, method: chosen })}
        />
        <AppInput
          label={t("c_note_opt")}
          placeholder={t("top_note_ph")}
          value={note}
          onChangeText={(text) => onChange({ ...draft, note: text })}
          boxStyle={styles.note}
        />
      </Panel>
    </>
  );
}

const styles = StyleSheet.create({
  // On phones, the parts of the form have no cards of their own.
  flat: { padding: 0, borderWidth: 0 },
  cards: { flexDirection: "row", flexWrap: "wrap", gap: 8 },
  card: {
    // Shows three amounts in the first row and two in the second.
    flexGrow: 1,
    flexBasis: "30%",
    height: 56,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: radius.input,
    borderWidth: 1,
    borderColor: colors.stroke,
    backgroundColor: colors.card,
  },
  roomyCard: { flexBasis: 120, height: 88 },
  chosen: { borderWidth: 2, borderColor: colors.navy, backgroundColor: colors.paleBlue },
  hint: { minHeight: 17, marginTop: -4, lineHeight: 17 },
  note: { height: 48, paddingHorizontal: 14 },
});
