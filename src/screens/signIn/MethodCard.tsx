import { StyleSheet, TouchableOpacity, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { Check, UserRound } from "../../ui/icons";
import { colors, radius } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

/** How to sign in. There is one way, so it is always the chosen one. */
export function MethodCard({ onPress }: { onPress: () => void }) {
  const { t } = useLang();
  const label = [t("g_login_card_user"), t("g_login_card_or"), t("g_login_card_email")].join(" ");
  return (
    <TouchableOpacity
      accessibilityRole="radio"
      aria-checked
      activeOpacity={0.8}
      onPress={onPress}
      style={styles.card}
    >
      <UserRound color={colors.orange} size={20} />
      <AppText weight="semibold" size={15} style={styles.label}>
        {label}
      </AppText>
      <View style={styles.mark}>
        <Check color={colors.white} size={14} />
      </View>
    </TouchableOpacity>
  );
}

const styles = StyleSheet.create({
  card: {
    flexDirection: "row",
    alignItems: "center",
    gap: 10,
    minHeight: 48,
    paddingHorizontal: 16,
    borderRadius: radius.input,
    borderWidth: 1.5,
    borderColor: colors.orange,
    backgroundColor: colors.paleOrange,
  },
  label: { flex: 1 },
  mark: {
    width: 22,
    height: 22,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: radius.pill,
    backgroundColor: colors.orange,
  },
});
