import { StyleSheet, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { QrTabletArt } from "./QrTabletArt";
import { SupportLine } from "./SupportLine";

/** The column beside the sign-in form on wide screens: a picture and a short help text. */
export function SignInHelpColumn() {
  const { t } = useLang();
  return (
    <View style={styles.column}>
      <QrTabletArt width={300} />
      <AppText
        accessibilityRole="header"
        weight="bold"
        size={28}
        color={colors.white}
        style={styles.title}
      >
        {t("login_info_title")}
      </AppText>
      <AppText size={17} color={colors.navyTint} style={styles.text}>
        {t("login_info_user")}
      </AppText>
      <SupportLine text={t("login_info_help")} color={colors.navyTint} style={styles.text} />
    </View>
  );
}

const styles = StyleSheet.create({
  column: {
    flex: 4,
    alignItems: "center",
    justifyContent: "center",
    padding: 40,
    backgroundColor: colors.navy,
  },
  title: { marginTop: 36, textAlign: "center" },
  text: { maxWidth: 360, marginTop: 12, lineHeight: 24, textAlign: "center" },
});
