import { StyleSheet, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import type { RememberedAccount } from "../../session/rememberedAccount";
import type { TerminalBinding } from "../../session/types";
import { AppText } from "../../ui/AppText";
import { BrandLogo } from "../../ui/BrandLogo";
import { Store } from "../../ui/icons";
import { TextLink } from "../../ui/TextLink";
import { colors, radius, useIsLowWindow, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { openRoute } from "../navigation";

type SignInGreetingProps = {
  /**
   * The last account that signed in here. The user is greeted by its name. null if no account is
   * remembered, or if another user name is typed.
   */
  account: RememberedAccount | null;
  onSwitchUser: () => void;
  terminal: TerminalBinding | null;
};

export function SignInGreeting({ account, onSwitchUser, terminal }: SignInGreetingProps) {
  const { t } = useLang();
  const wide = useIsWide();
  const isLow = useIsLowWindow();
  return (
    <View style={styles.welcome}>
      <BrandLogo width={isLow ? 48 : wide ? 84 : 72} />
      {/* In a low window, the greeting with the user's name replaces the title. */}
      {isLow && account ? null : (
        <AppText
          accessibilityRole="header"
          weight="bold"
          size={wide ? 30 : 26}
          style={styles.title}
        >
          {t("g_login_welcome")}
        </AppText>
      )}
      {account ? (
        <View style={styles.greeting}>
          <AppText weight="semibold" size={16} style={styles.hello}>
            {fillPlaceholders(t("g_login_hello"), { n: account.name || account.username })}
          </AppText>
          <TextLink title={t("g_login_notyou")} onPress={onSwitchUser} />
        </View>
      ) : null}
      {terminal ? (
        <View style={[styles.terminal, { marginTop: isLow && account ? 0 : 8 }]}>
          {/* Without this view, the icon would shrink beside a long name. */}
          <View>
            <Store color={colors.muted} size={16} />
          </View>
          <AppText weight="medium" color={colors.muted} style={styles.terminalText}>
            {fillPlaceholders(t("terminal_welcome"), {
              merchant: terminal.merchantName,
              terminal: terminal.terminalCode,
            })}
          </AppText>
        </View>
      ) : (
        <TextLink title={t("login_bind_first")} onPress={() => openRoute("BranchPicker")} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  welcome: { alignItems: "center" },
  title: { marginTop: 12, textAlign: "center" },
  greeting: {
    flexDirection: "row",
    flexWrap: "wrap",
    alignItems: "center",
    justifyContent: "center",
    columnGap: 12,
    marginTop: 4,
  },
  hello: { textAlign: "center" },
  terminal: {
    flexDirection: "row",
    alignItems: "center",
    gap: 8,
    paddingVertical: 6,
    paddingHorizontal: 14,
    borderRadius: radius.pill,
    backgroundColor: colors.card,
  },
  terminalText: { flexShrink: 1 },
});
