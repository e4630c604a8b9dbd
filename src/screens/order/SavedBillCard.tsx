/*
 * Draws one saved order as a card with its badge, title, details and two actions. The parent
 * supplies the entry, the amount due and both callbacks, and the card itself keeps no state and
 * loads or deletes nothing. Two props depend on the same fact, whether the order has a stored
 * sale: if so, `owed` is a number and `onDelete` is null.
 */
import { StyleSheet, View } from "react-native";
import type { SavedBillEntry } from "../../shop/orders/savedBills";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { joinTexts } from "../../ui/joinTexts";
import { MoneyText } from "../../ui/Money";
import { Panel } from "../../ui/Panel";
import { TextLink } from "../../ui/TextLink";
import { colors, rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

type SavedBillCardProps = {
  bill: SavedBillEntry;
  /** The amount due if the order has a stored sale; undefined if it has no sale. */
  owed: number | undefined;
  /**
   * Called on each press of the load button, which is shown for every entry, with or without a
   * stored sale.
   */
  onLoad: () => void;
  /** null if the order has a stored sale, because such an order can't be deleted here. */
  onDelete: (() => void) | null;
};

/**
 * `owed` is compared with undefined rather than tested for truth, so a stored sale with 0 due
 * still gets its line. `salesNum` is tested for truth, so an empty number leaves no blank row.
 * Without `onDelete`, an empty View takes the place of the link, because the row spreads its
 * children apart and a lone button would move to the left edge.
 */
export function SavedBillCard({ bill, owed, onLoad, onDelete }: SavedBillCardProps) {
  const { t } = useLang();
  return (
    <Panel>
      <View style={styles.row}>
        <View style={styles.badge}>
          <AppText weight="bold" size={15} color={colors.navy}>
            {bill.badge}
          </AppText>
        </View>
        <View style={styles.words}>
          <AppText weight="semibold" size={17} style={styles.title}>
            {bill.title}
          </AppText>
          <MoneyText
            text={joinTexts([bill.mode, bill.detail])}
            weight="medium"
            size={15}
            color={colors.muted}
          />
          {owed === undefined ? null : (
            <MoneyText text={`${t("pay_remaining")} ${rp(owed)}`} weight="semibold" size={15} />
          )}
          {bill.salesNum ? (
            <AppText size={12} color={colors.muted}>
              {bill.salesNum}
            </AppText>
          ) : null}
        </View>
      </View>
      <View style={styles.buttons}>
        {onDelete ? (
          <TextLink title={t("delete")} color={colors.red} onPress={onDelete} />
        ) : (
          <View />
        )}
        <AppButton
          variant="navy"
          size="md"
          fullWidth={false}
          title={t("loadAction")}
          onPress={onLoad}
          style={styles.load}
        />
      </View>
    </Panel>
  );
}

/**
 * The badge is a circle because its radius of 22 is half of its width and height of 44. Change the
 * three together.
 */
const styles = StyleSheet.create({
  row: { flexDirection: "row", gap: 12, minHeight: 62 },
  badge: {
    alignItems: "center",
    justifyContent: "center",
    width: 44,
    height: 44,
    borderRadius: 22,
    backgroundColor: colors.paleBlue,
  },
  words: { flex: 1, gap: 2 },
  title: { lineHeight: 21 },
  buttons: { flexDirection: "row", alignItems: "center", justifyContent: "space-between" },
  load: { width: 160 },
});
