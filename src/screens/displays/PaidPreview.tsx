/*
 * Draws a green page of thanks around the total it is given, with a button that hands control back
 * through `onBack`. It keeps no state and starts no payment. `CustomerDisplayScreen` shows it for
 * the success tab and goes to the queue when the button is pressed.
 */
import { StyleSheet, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Check } from "../../ui/icons";
import { Money } from "../../ui/Money";
import { ScrollView } from "../../ui/scrolling";
import { colors, radius } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { SecondDisplayNote } from "./SecondDisplayNote";
import { useWallLayout } from "./useWallLayout";

/**
 * A preview of the thanks after a payment, for staff who try out the display. Nothing is stored.
 */
export function PaidPreview({ total, onBack }: { total: number; onBack: () => void }) {
  // The amount isn't frozen: the caller passes the total of the order shown at the moment, so it
  // changes if that order does.
  const { t } = useLang();
  const { size } = useWallLayout();
  return (
    <ScrollView style={styles.view} contentContainerStyle={styles.content}>
      <View style={styles.mark}>
        <Check size={56} color={colors.greenDark} />
      </View>
      <AppText weight="bold" size={size(44, 24)} color={colors.white} style={styles.words}>
        {t("disp_pay_ok")}
      </AppText>
      <Money weight="bold" size={size(88, 40)} color={colors.white} amount={total} />
      <AppText weight="semibold" size={size(28, 17)} color={colors.white}>
        {t("disp_cash_line")}
      </AppText>
      <AppText size={size(28, 16)} color={colors.white} style={styles.words}>
        {t("disp_thanks")}
      </AppText>
      <AppButton
        variant="secondary"
        fullWidth={false}
        title={t("disp_back_queue")}
        onPress={onBack}
        style={styles.back}
      />
      <SecondDisplayNote color={colors.white} />
    </ScrollView>
  );
}

/**
 * The content uses `flexGrow`, so it fills a high screen and stays centred there, yet can become
 * taller than a low one and scroll. The green belongs to the scroll view itself and so covers the
 * whole area.
 */
const styles = StyleSheet.create({
  view: { backgroundColor: colors.greenDark },
  content: {
    flexGrow: 1,
    alignItems: "center",
    justifyContent: "center",
    gap: 16,
    padding: 24,
  },
  mark: {
    width: 96,
    height: 96,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: radius.pill,
    backgroundColor: colors.white,
  },
  words: { textAlign: "center" },
  back: { marginTop: 8, paddingHorizontal: 32 },
});
