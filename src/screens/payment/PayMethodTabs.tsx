import { StyleSheet, TouchableOpacity, View } from "react-native";
import type { PayTab } from "../../shop/payment/tenderChoices";
import type { PaymentTab } from "../../shop/posConfig/posBehavior";
import { AppText } from "../../ui/AppText";
import { Banknote, CreditCard, type Icon, Smartphone, Ticket, UserRound } from "../../ui/icons";
import { colors, radius, useHasSideColumn, useHasWideContent } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

const TAB_ICONS: Readonly<Record<PaymentTab, Icon>> = {
  tunai: Banknote,
  nontunai: CreditCard,
  online: Smartphone,
  member: UserRound,
  lainnya: Ticket,
};

type PayMethodTabsProps = {
  tabs: readonly PayTab[];
  chosen: PaymentTab;
  onChoose: (tab: PaymentTab) => void;
};

/**
 * Whether the screen is wide enough for `PayMethodTabs`. If not, the payment screen shows the ways
 * to pay as small chips, as on phones.
 */
export function useHasPayMethodTabs(): boolean {
  const hasWideContent = useHasWideContent();
  return useHasSideColumn() && hasWideContent;
}

/** The ways to pay, listed at the left edge of a tablet's screen. */
export function PayMethodTabs({ tabs, chosen, onChoose }: PayMethodTabsProps) {
  const { t } = useLang();
  return (
    <View accessibilityRole="radiogroup" style={styles.tabs}>
      {tabs.map(({ id, titleKey, subKey }) => {
        const isChosen = id === chosen;
        const Sign = TAB_ICONS[id];
        return (
          <TouchableOpacity
            key={id}
            accessibilityRole="radio"
            accessibilityLabel={t(titleKey)}
            aria-checked={isChosen}
            activeOpacity={0.8}
            onPress={() => onChoose(id)}
            style={[styles.tab, isChosen && styles.chosen]}
          >
            <Sign size={24} color={isChosen ? colors.white : colors.navy} />
            <View style={styles.words}>
              <AppText weight="semibold" size={16} color={isChosen ? colors.white : colors.navy}>
                {t(titleKey)}
              </AppText>
              <AppText size={13} color={isChosen ? colors.navyTint : colors.muted}>
                {t(subKey)}
              </AppText>
            </View>
          </TouchableOpacity>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  // While the keyboard is open, there is no room for the last tabs. They are cut off.
  tabs: { width: 216, justifyContent: "space-between", maxHeight: 484, overflow: "hidden" },
  tab: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    height: 90,
    paddingHorizontal: 16,
    borderRadius: radius.lg,
  },
  chosen: { backgroundColor: colors.navy },
  words: { flex: 1 },
});
