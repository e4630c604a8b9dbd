/*
 * Draws the code field, the check button, the outcome and an offline notice, all from the search
 * object that the parent passes in. Typing goes to `type`, and both the button and the keyboard's
 * search key call `check`. The outcome comes back as `news`.
 */
import { StyleSheet, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { AppInput } from "../../ui/Input";
import { CircleCheck, CloudOff } from "../../ui/icons";
import { NoticeBand } from "../../ui/NoticeBand";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import type { useVoucherSearch } from "./useVoucherSearch";

/**
 * The type is derived from the hook, so the two can't drift apart. The hook itself is called by
 * the parent, which lets the text outlive this view when the layout moves it to another place.
 */
type VoucherLookupProps = { search: ReturnType<typeof useVoucherSearch>; isOnline: boolean };

/** The field for a voucher code, and the result of the last check. */
export function VoucherLookup({ search, isOnline }: VoucherLookupProps) {
  const { t } = useLang();
  // `news` may be null, but the live region around it stays mounted, so that a screen reader can
  // announce a message that appears in it. Green news gets a check mark. Being offline adds a
  // notice and leaves the field and button usable.
  const { text, type, news, isBusy, check } = search;
  return (
    <View style={styles.all}>
      <View>
        <AppText accessibilityRole="header" weight="bold" size={15}>
          {t("vou_search_label")}
        </AppText>
        <AppText size={13} color={colors.muted} style={styles.hint}>
          {t("vou_lookup_hint")}
        </AppText>
      </View>
      <View style={styles.row}>
        <View style={styles.code}>
          <AppInput
            accessibilityLabel={t("vou_search_label")}
            placeholder={t("vou_search_ph")}
            autoCapitalize="characters"
            autoCorrect={false}
            value={text}
            onChangeText={type}
            returnKeyType="search"
            submitBehavior="blurAndSubmit"
            onSubmitEditing={check}
            boxStyle={styles.field}
          />
        </View>
        <AppButton
          variant="navy"
          size="md"
          fullWidth={false}
          disabled={isBusy}
          title={t(isBusy ? "vou_checking_short" : "vou_check")}
          onPress={check}
          style={styles.button}
        />
      </View>
      <View accessibilityLiveRegion="polite">
        {news ? (
          <NoticeBand {...news} icon={news.tone === "green" ? CircleCheck : undefined} />
        ) : null}
      </View>
      {isOnline ? null : <NoticeBand icon={CloudOff} text={t("vou_offline")} />}
    </View>
  );
}

/**
 * `field` and `button` share the height 48 so that they line up in the row.
 */
const styles = StyleSheet.create({
  all: { gap: 8 },
  hint: { marginTop: 2, lineHeight: 18 },
  row: { flexDirection: "row", gap: 8 },
  code: { flex: 1 },
  field: { height: 48, paddingHorizontal: 14 },
  button: { height: 48, minWidth: 84 },
});
