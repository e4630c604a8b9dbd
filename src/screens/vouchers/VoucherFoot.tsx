/*
 * Provides two footers that show a voucher's value: one for a voucher just looked up, which may
 * still need a step or two, and one for a voucher already used for the bill. Neither keeps state
 * or carries out a step; they choose the wording and report presses to the screen.
 */
import { StyleSheet, TouchableOpacity, View } from "react-native";
import type { TextKey } from "../../base/i18n/lookup";
import type { VoucherEntry } from "../../shop/vouchers/voucherList";
import type { VoucherLookupResult } from "../../shop/vouchers/voucherSearch";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Foot } from "../../ui/Foot";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

type FoundVoucherFootProps = {
  result: VoucherLookupResult;
  /** True if the voucher is already locked. The next step then uses it. */
  isLocked: boolean;
  /**
   * Applies to both buttons, so the result can't be dropped while a step is running.
   */
  disabled: boolean;
  /**
   * One callback for every kind of next step. The caller has to work out which step is meant, in
   * agreement with the button's title.
   */
  onUse: () => void;
  onDrop: () => void;
};

/**
 * The `Record` type makes the compiler ask for a text when a new source is added.
 */
const STEP_TEXTS: Readonly<Record<VoucherLookupResult["source"], TextKey>> = {
  local: "vou_lock_use",
  online: "vou_online_claim",
  external: "vou_apply_burn",
};

/** Shows the value of the voucher that was looked up, with a button for the next step. */
export function FoundVoucherFoot({
  result,
  isLocked,
  disabled,
  onUse,
  onDrop,
}: FoundVoucherFootProps) {
  // `isLocked` takes precedence over the source. A local result reads `vou_lock_use` at first and
  // `vou_apply_burn` once it is locked.
  const { t } = useLang();
  return (
    <Foot label={t("vou_value")} amount={result.amount}>
      <View style={styles.row}>
        <AppButton
          variant="onNavy"
          fullWidth={false}
          disabled={disabled}
          title={t("c_cancel")}
          onPress={onDrop}
          style={styles.cancel}
        />
        <AppButton
          size="xl"
          isOnNavy
          fullWidth={false}
          disabled={disabled}
          title={t(isLocked ? "vou_apply_burn" : STEP_TEXTS[result.source])}
          onPress={onUse}
          style={styles.next}
        />
      </View>
    </Foot>
  );
}

type AppliedVoucherFootProps = { voucher: VoucherEntry; onGiveUp: () => void; onBack: () => void };

/** Shows the voucher that was used for the open bill. */
export function AppliedVoucherFoot({ voucher, onGiveUp, onBack }: AppliedVoucherFootProps) {
  const { t } = useLang();
  // Serves as the visible text and as the start of the spoken label. The last word is lower-cased
  // because it stands at the end of a phrase.
  const usedText = `${t("ok_voucher")} ${voucher.kode} ${t("vou_used").toLowerCase()}`;
  return (
    <Foot label={t("vou_value")} amount={voucher.nilai}>
      <TouchableOpacity
        accessibilityRole="button"
        accessibilityLabel={`${usedText} - ${t("vou_cancel_promo")}`}
        onPress={onGiveUp}
        style={styles.used}
      >
        <AppText size={15} color={colors.white} numberOfLines={1} style={styles.usedWords}>
          {usedText}
        </AppText>
        <AppText weight="semibold" size={15} color={colors.white} style={styles.giveUp}>
          {t("vou_cancel_promo")}
        </AppText>
      </TouchableOpacity>
      <AppButton size="xl" title={`${t("vou_back_cashier")} ›`} onPress={onBack} />
    </Foot>
  );
}

/**
 * The negative margins let `used` keep a touch height of 44 while it takes up only 44 - 12 = 32 in
 * the column. `usedWords` may shrink, so a long code is cut off before the words for giving back
 * are.
 */
const styles = StyleSheet.create({
  row: { flexDirection: "row", gap: 8 },
  cancel: { height: 64, width: 92 },
  next: { flex: 1 },
  used: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    gap: 12,
    height: 44,
    marginVertical: -6,
    paddingLeft: 4,
    paddingRight: 8,
  },
  usedWords: { flexShrink: 1 },
  giveUp: { textDecorationLine: "underline" },
});
