/*
 * Draws one voucher and picks its buttons from the status. A voucher that is "tersedia" gets one
 * button, for locking; one that is "terkunci" gets two, for unlocking and for using it up. With
 * any other status the card is dimmed and the status name takes the place of the buttons. Presses
 * only call the parent's callbacks, and the card changes when the parent passes a new voucher or
 * busy flag.
 */
import { StyleSheet, View } from "react-native";
import type { VoucherEntry } from "../../shop/vouchers/voucherList";
import { AppText } from "../../ui/AppText";
import { AppButton, type AppButtonProps } from "../../ui/Button";
import { Money } from "../../ui/Money";
import { StateTag } from "../../ui/StateTag";
import { colors, radius } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { VOUCHER_LOOKS } from "./voucherLooks";

type VoucherCardProps = {
  voucher: VoucherEntry;
  /** True while a change of this voucher is being sent to the backend. */
  isBusy: boolean;
  /**
   * Offered only while the status is "tersedia".
   */
  onLock: () => void;
  /**
   * Offered only while the status is "terkunci", next to `onBurn`.
   */
  onUnlock: () => void;
  onBurn: () => void;
};

/** A voucher with the buttons that its status allows. */
export function VoucherCard({ voucher, isBusy, onLock, onUnlock, onBurn }: VoucherCardProps) {
  const { t } = useLang();
  // `berlakuHingga` may be empty, in which case the line with the end date is left out.
  const { kode, nama, jenis, nilai, berlakuHingga, status } = voucher;
  // `words`, `tone` and `icon` make up the tag, while `name` is the text shown in place of the
  // buttons.
  const look = VOUCHER_LOOKS[status];
  // Decides the background, the colour of the amount and whether the status name replaces the
  // buttons. A status that gets a button below must be included here too, or the card would show
  // both.
  const isUsable = status === "tersedia" || status === "terkunci";
  // A plain function and not a component: a component created during rendering would be a new type
  // each time, and React would mount its button afresh. The code is added to the spoken label
  // because many cards carry the same button titles. `style` follows the spread, so a caller's
  // style is added to the shared one and doesn't replace it.
  const renderButton = (props: AppButtonProps) => (
    <AppButton
      size="md"
      fullWidth={false}
      accessibilityLabel={`${props.title}, ${kode}`}
      {...props}
      style={[styles.button, props.style]}
    />
  );
  return (
    <View style={[styles.card, isUsable ? null : styles.dim]}>
      <View style={styles.row}>
        <View style={styles.code}>
          <AppText weight="bold" size={17} color={colors.navy} numberOfLines={1}>
            {kode}
          </AppText>
        </View>
        <View style={styles.value}>
          <AppText size={13} color={colors.muted} numberOfLines={1} style={styles.valueName}>
            {t("vou_value")}
          </AppText>
          <Money
            amount={nilai}
            weight="bold"
            size={20}
            color={isUsable ? colors.text : colors.muted}
          />
        </View>
      </View>
      <View style={styles.row}>
        <StateTag text={t(look.words)} tone={look.tone} icon={look.icon} />
      </View>
      <AppText weight="semibold" size={15} numberOfLines={1} style={styles.name}>
        {nama}
      </AppText>
      <View style={[styles.row, styles.last]}>
        <View style={styles.words}>
          <AppText size={13} color={colors.muted} style={styles.detail}>
            {jenis}
          </AppText>
          {berlakuHingga ? (
            <AppText size={13} color={colors.muted} style={styles.detail}>
              {t("vou_valid_until")} {berlakuHingga}
            </AppText>
          ) : null}
        </View>
        {status === "tersedia"
          ? renderButton({
              variant: "secondary",
              disabled: isBusy,
              title: t(isBusy ? "vou_locking" : "vou_lock_use"),
              onPress: onLock,
            })
          : null}
        {status === "terkunci"
          ? renderButton({
              variant: "secondary",
              disabled: isBusy,
              title: t(isBusy ? "vou_checking_short" : "vou_unlock"),
              onPress: onUnlock,
              style: styles.narrow,
            })
          : null}
        {status === "terkunci"
          ? renderButton({
              variant: "navy",
              disabled: isBusy,
              title: t(isBusy ? "vou_checking_short" : "vou_apply_burn"),
              onPress: onBurn,
              style: styles.narrow,
            })
          : null}
        {isUsable ? null : (
          <View style={styles.over}>
            <AppText weight="semibold" size={15} color={colors.muted}>
              {t(look.name)}
            </AppText>
          </View>
        )}
      </View>
    </View>
  );
}

/**
 * Later styles win, so `dim` overrides the background of `card`, and `narrow` lowers the button's
 * minimum width. Two narrow buttons need at least 88 + 8 + 88 = 184, where two normal ones would
 * need 288. The minimum height of `last` is three lines of `detail`, 3 × 18 = 54, so a change to
 * one calls for a change to the other. The negative margin of `name` cuts the gap below it from 8
 * to 2.
 */
const styles = StyleSheet.create({
  card: {
    gap: 8,
    padding: 14,
    paddingTop: 12,
    borderWidth: 1,
    borderColor: colors.line,
    borderRadius: radius.xl,
    backgroundColor: colors.card,
  },
  dim: { backgroundColor: colors.bg },
  row: { flexDirection: "row", alignItems: "center", gap: 8 },
  code: {
    flexShrink: 1,
    height: 30,
    justifyContent: "center",
    paddingHorizontal: 10,
    borderWidth: 1,
    borderStyle: "dashed",
    borderColor: colors.stroke,
    borderRadius: radius.sm,
    backgroundColor: colors.card,
  },
  value: {
    flex: 1,
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "flex-end",
    gap: 8,
  },
  valueName: { flexShrink: 1 },
  name: { lineHeight: 20, marginBottom: -6 },
  words: { flex: 1 },
  detail: { lineHeight: 18 },
  // High enough for three lines of text, which are needed beside two buttons.
  last: { minHeight: 54 },
  button: { height: 48, minWidth: 140, borderRadius: radius.input },
  narrow: { minWidth: 88 },
  over: {
    minWidth: 140,
    height: 48,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: radius.input,
    backgroundColor: colors.line,
  },
});
