import { StyleSheet, View } from "react-native";
import { buildSettings } from "../../platform/buildSettings";
import { AppText } from "../../ui/AppText";
import { BrandLogo } from "../../ui/BrandLogo";
import { AppButton } from "../../ui/Button";
import { Dialog } from "../../ui/Dialog";
import { QrCode } from "../../ui/QrCode";
import { colors, radius } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { SupportLine } from "./SupportLine";

/**
 * Shows help for the sign-in, with the support team's phone number if the app was built with one.
 */
export function SignInHelpDialog({ onClose }: { onClose: () => void }) {
  const { t } = useLang();
  const { supportPhone } = buildSettings;
  const maker = (
    <View style={styles.panel}>
      <View style={styles.logo}>
        <BrandLogo width={56} />
      </View>
      <AppText accessibilityRole="header" weight="bold" size={20} color={colors.white}>
        {t("g_login_help_title")}
      </AppText>
      <AppText color={colors.white} style={styles.centred}>
        {t("g_login_help_sub")}
      </AppText>
      {supportPhone ? (
        <View style={styles.code}>
          {/* A phone that scans this code opens a text message to the support team. */}
          <QrCode
            text={`sms:${supportPhone.replace(/[^+\d]/g, "")}`}
            size={148}
            label={supportPhone}
          />
        </View>
      ) : null}
    </View>
  );
  return (
    <Dialog title={t("g_login_help_title")} header={maker} onClose={onClose} maxWidth={360}>
      {supportPhone ? (
        <SupportLine text={t("g_login_help_body")} style={[styles.centred, styles.body]} />
      ) : (
        <AppText size={15} style={[styles.centred, styles.body]}>
          {t("login_info_user")}
        </AppText>
      )}
      <AppButton title={t("g_login_help_ok")} onPress={onClose} />
    </Dialog>
  );
}

const styles = StyleSheet.create({
  panel: { alignItems: "center", gap: 4, padding: 24, backgroundColor: colors.greenDark },
  logo: {
    width: 88,
    height: 88,
    alignItems: "center",
    justifyContent: "center",
    marginBottom: 8,
    borderRadius: radius.pill,
    backgroundColor: colors.white,
  },
  centred: { textAlign: "center" },
  code: { marginTop: 12, overflow: "hidden", borderRadius: radius.md },
  body: { marginBottom: 16, lineHeight: 22 },
});
