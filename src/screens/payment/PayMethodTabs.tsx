import { StyleSheet, TouchableOpacity, View } from "react-native";
import type { PayTab } from "../../shop/payment/tenderChoices";
import type { PaymentTab } from "../../shop/posConfig/posBehavior";
import { AppText } from "../../ui/AppText";
import { Banknote, CreditCard, type Icon, Smartphone, Ticket, UserRound } from "../../ui/icons";
import { ScrollView } from "../../ui/scrolling";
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
    <ScrollView
      accessibilityRole="radiogroup"
      style={styles.list}
      contentContainerStyle={styles.tabs}
    >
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
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  list: { flexGrow: 0, width: 216, maxHeight: 484 },
  tabs: { flexGrow: 1, justifyContent: "space-between", gap: 4 },
  tab: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    // The tabs are lower in a low window, so that the last one is visible there, too.
    height: 64,
    flexGrow: 1,
    maxHeight: 90,
    paddingHorizontal: 16,
    borderRadius: radius.lg,
  },
  chosen: { backgroundColor: colors.navy },
  words: { flex: 1 },
});
