/*
 * Shows four numbered steps that lead to a branch's QR code, below a drawing of the result. The
 * sentences are put together from translated fragments, and those wrapped in `strong` are the
 * names and buttons to look for. The steps share one set of video props, and a wide screen gets a
 * larger drawing that also shows the till.
 */
import { StyleSheet, View } from "react-native";
import { appAlert } from "../../base/alerts";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { WEB_URLS } from "../../session/environments";
import { AppText } from "../../ui/AppText";
import { Screen } from "../../ui/Screen";
import { ScrollView } from "../../ui/scrolling";
import { colors, radius, useIsWide, wideCenterSm } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { goBack } from "../navigation";
import { BackOfficeArt } from "./art/BackOfficeArt";
import { MenuButtonMark } from "./art/BackOfficePage";
import { HowToStep } from "./HowToStep";
import { BulletPoint, LeadText, strong } from "./HowToWords";

/** Explains how the merchant finds a branch's QR code in the back office on the web. */
export function QrHowScreen() {
  const { t } = useLang();
  const wide = useIsWide();
  const title = t("g_qrhow_title");
  // Spread into all four steps, so their videos have the same label and the same action. No video
  // is played: `onPlay` opens a notice, in which the translated `dash_not_available` text takes
  // the place of the `msg` placeholder.
  const video = {
    label: title,
    onPlay: () =>
      appAlert(title, fillPlaceholders(t("qrhow_video_unavail"), { msg: t("dash_not_available") })),
  };
  // Steps 2, 3 and 4 begin a bullet point with this fragment, so a translation of it has to fit
  // before the burger menu, the branch entry and the QR icon alike.
  const tap = t("g_qrhow_tap");
  // Used in step 3's bullet point and step 4's lead. The pill in step 3 is an `AppText` with its
  // own weight and colour, so it takes the plain text from `t` instead.
  const masterBranch = strong(t("g_qrhow_master_branch"));

  return (
    <Screen title={title} onBack={goBack}>
      <ScrollView contentContainerStyle={styles.content}>
        <View style={wideCenterSm}>
          <BackOfficeArt height={wide ? 230 : 200} isWide={wide} />
          <HowToStep number={1} {...video}>
            <LeadText words={[t("g_qrhow_visit"), strong(WEB_URLS.login)]} />
            <BulletPoint
              words={[
                t("g_qrhow_enter"),
                strong(t("g_qrhow_username")),
                t("g_qrhow_and"),
                strong(t("g_qrhow_password")),
                t("g_qrhow_yours"),
              ]}
            />
            <BulletPoint words={[t("g_qrhow_then_click"), strong(t("g_qrhow_signin"))]} />
          </HowToStep>
          <HowToStep number={2} {...video}>
            <LeadText words={[t("g_qrhow_s2_lead")]} />
            <BulletPoint words={[tap, strong(t("g_qrhow_burger"))]}>
              <MenuButtonMark />
            </BulletPoint>
            <BulletPoint words={[t("g_qrhow_tap_menu"), strong(t("g_qrhow_master"))]} />
          </HowToStep>
          <HowToStep number={3} {...video}>
            <LeadText words={[t("g_qrhow_s3_lead")]} />
            <BulletPoint words={[tap, masterBranch]} />
            <View style={styles.pill}>
              <AppText weight="semibold" size={wide ? 15 : 13} color={colors.white}>
                {t("g_qrhow_master_branch")}
              </AppText>
            </View>
          </HowToStep>
          <HowToStep number={4} {...video}>
            <LeadText words={[t("g_qrhow_at_page"), masterBranch]} />
            <BulletPoint words={[t("g_qrhow_choose"), strong(t("g_qrhow_branch"))]} />
            <BulletPoint words={[tap, strong(t("g_qrhow_qr_icon"))]} />
          </HowToStep>
        </View>
      </ScrollView>
    </Screen>
  );
}

/**
 * `alignSelf` keeps the pill as wide as its words. Without it, the column would stretch the pill
 * over the full width.
 */
const styles = StyleSheet.create({
  content: { paddingHorizontal: 20, paddingTop: 20, paddingBottom: 16 },
  pill: {
    alignSelf: "flex-start",
    marginTop: 4,
    paddingVertical: 6,
    paddingHorizontal: 16,
    borderRadius: radius.pill,
    backgroundColor: colors.orange,
  },
});
