import { StyleSheet, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { UserRound } from "../../ui/icons";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

/** The label of the field for the user name or email address. */
export function UsernameHeading() {
  const { t } = useLang();
  const label = [t("g_login_card_user"), t("g_login_card_or"), t("g_login_card_email")].join(" ");
  return (
    <View style={styles.row}>
      <UserRound color={colors.orange} size={20} />
      <AppText accessibilityRole="header" weight="bold" size={16}>
        {label}
      </AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "center", gap: 8, marginBottom: -6 },
});
