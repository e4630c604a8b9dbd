import { useEffect, useState, useSyncExternalStore } from "react";
import { StyleSheet, TouchableOpacity, View } from "react-native";
import { isLoggedIn } from "../../session/session";
import { onSignedIn } from "../../staff/signIn/completeSignIn";
import { getPendingSignIn, subscribePendingSignIn } from "../../staff/signIn/pendingPin";
import { useIsKeyboardOpen } from "../../ui/AboveKeyboard";
import { AppText } from "../../ui/AppText";
import { BackChevron } from "../../ui/BackChevron";
import { ErrorRow } from "../../ui/ErrorRow";
import { LanguageSwitch } from "../../ui/LanguageSwitch";
import { ScreenRoot } from "../../ui/ScreenRoot";
import { ScrollView } from "../../ui/scrolling";
import { colors, radius, useHasSideColumn, useIsLowWindow, wideCenterSm } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { canGoBack, goBack } from "../navigation";
import { useTerminalBinding } from "../terminal/useTerminalBinding";
import { LoginBlockedNotice } from "./LoginBlockedNotice";
import { PasswordFields } from "./PasswordFields";
import { PasswordSubmit } from "./PasswordSubmit";
import { SignInGreeting } from "./SignInGreeting";
import { SignInHelpColumn } from "./SignInHelpColumn";
import { SignInHelpDialog } from "./SignInHelpDialog";
import { StaffPinDialog } from "./StaffPinDialog";
import { TerminalChoiceForm } from "./TerminalChoiceForm";
import { UnsentSalesNotice } from "./UnsentSalesNotice";
import { usePasswordForm } from "./usePasswordForm";
import { useRememberedAccount } from "./useRememberedAccount";
import { useSignInNotice } from "./useSignInNotice";

/** Staff sign in here, online or offline. */
export function LoginScreen() {
  const hasSideColumn = useHasSideColumn();
  const isLow = useIsLowWindow();
  const isKeyboardOpen = useIsKeyboardOpen();
  const [showsHelp, setShowsHelp] = useState(false);
  const pendingSignIn = useSyncExternalStore(subscribePendingSignIn, getPendingSignIn);
  const terminal = useTerminalBinding();
  const [notice, setNotice] = useSignInNotice(pendingSignIn);
  const signIn = usePasswordForm(() => setNotice(""));
  const { form, change, pick, block } = signIn;
  // In a low window, messages above the form would push the button out of sight. So the button
  // doesn't scroll there, except while the keyboard is open: then the fields need the height.
  const hasFoot = isLow && !isKeyboardOpen && !block && !pick;
  const noticeStyle = { marginTop: isLow ? 8 : 16 };
  const remembered = useRememberedAccount(form.username, signIn.offerUsername);

  // If a user was still signed in when this screen opened, the screen closes itself after the next
  // sign-in. If nobody was signed in, the app replaces all screens after the sign-in.
  useEffect(() => (isLoggedIn() ? onSignedIn(goBack) : undefined), []);

  return (
    <View style={styles.screen}>
      <View style={styles.formColumn}>
        <ScreenRoot>
          <ScrollView
            contentContainerStyle={[styles.content, { paddingVertical: isLow ? 12 : 24 }]}
          >
            <Header onHelp={() => setShowsHelp(true)} />
            <View style={styles.centre}>
              <SignInGreeting
                account={remembered.account}
                onSwitchUser={() => {
                  remembered.forget();
                  change({ username: "", password: "" });
                }}
                terminal={terminal}
              />
              {notice ? <ErrorRow text={notice} style={noticeStyle} /> : null}
              <UnsentSalesNotice style={noticeStyle} />
              <View style={{ marginTop: isLow ? 8 : 24 }}>
                {block ? (
                  <LoginBlockedNotice block={block} onClose={signIn.closeBlock} />
                ) : pick ? (
                  <TerminalChoiceForm stage={pick} onClose={signIn.closePick} />
                ) : (
                  <PasswordFields isReady={remembered.isKnown} hasFoot={hasFoot} {...signIn} />
                )}
              </View>
            </View>
          </ScrollView>
          {hasFoot ? (
            <View style={styles.foot}>
              <View style={[styles.centre, styles.submit]}>
                <PasswordSubmit {...signIn} />
              </View>
            </View>
          ) : null}
        </ScreenRoot>
      </View>
      {hasSideColumn ? <SignInHelpColumn /> : null}
      {pendingSignIn ? <StaffPinDialog stage={pendingSignIn.stage} /> : null}
      {showsHelp ? <SignInHelpDialog onClose={() => setShowsHelp(false)} /> : null}
    </View>
  );
}

function Header({ onHelp }: { onHelp: () => void }) {
  const { t } = useLang();
  return (
    <View style={styles.header}>
      {canGoBack() ? (
        <TouchableOpacity
          accessibilityRole="button"
          accessibilityLabel={t("c_back")}
          onPress={goBack}
          style={styles.back}
        >
          <BackChevron color={colors.navy} />
        </TouchableOpacity>
      ) : (
        <View />
      )}
      <View style={styles.right}>
        <LanguageSwitch />
        <TouchableOpacity
          accessibilityRole="button"
          accessibilityLabel={t("title_help")}
          onPress={onHelp}
          style={styles.help}
        >
          <AppText weight="bold" size={18} color={colors.navy}>
            ?
          </AppText>
        </TouchableOpacity>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, flexDirection: "row", backgroundColor: colors.bg },
  formColumn: { flex: 5 },
  // The header is beside the logo, not above it, because a form with an error needs the height.
  header: {
    position: "absolute",
    top: 12,
    left: 20,
    right: 20,
    zIndex: 1,
    flexDirection: "row",
    justifyContent: "space-between",
    pointerEvents: "box-none",
  },
  back: { width: 44, height: 44, marginLeft: -8, justifyContent: "center" },
  right: { flexDirection: "row", gap: 12 },
  help: {
    width: 44,
    height: 44,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: radius.pill,
    borderWidth: 1.5,
    borderColor: colors.stroke,
    backgroundColor: colors.card,
  },
  content: { flexGrow: 1, justifyContent: "center", paddingHorizontal: 20 },
  centre: { ...wideCenterSm, maxWidth: 460 },
  foot: { paddingHorizontal: 20, paddingBottom: 12 },
  submit: { gap: 10 },
});
