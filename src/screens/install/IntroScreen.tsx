/*
 * Shows one page at a time, chosen by `index`, with a picture, a title and a text above a row of
 * dots. The dots jump to any page and the button goes one page on, until the last page replaces it
 * with the two ways out. The footer stands outside the scroll view, so its buttons stay in reach
 * however long the text is.
 */
import { useState } from "react";
import { StyleSheet, TouchableOpacity, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { ScreenRoot } from "../../ui/ScreenRoot";
import { ScrollView } from "../../ui/scrolling";
import { colors, radius, useIsLowWindow, useIsWide, wideCenterSm } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { openRoute } from "../navigation";
import { BooksArt } from "./art/BooksArt";
import { ReportArt } from "./art/ReportArt";
import { ScanArt } from "./art/ScanArt";
import { ShopArt } from "./art/ShopArt";
import { BrandName } from "./BrandName";

/**
 * The order here is the order on the screen. The titles serve as React keys for the dots too, so
 * they must differ from each other.
 */
const PAGES = [
  { Picture: ScanArt, title: "g_intro_p1_title", text: "g_intro_p1_desc" },
  { Picture: ReportArt, title: "g_intro_p2_title", text: "g_intro_p2_desc" },
  { Picture: BooksArt, title: "g_intro_p3_title", text: "g_intro_p3_desc" },
  { Picture: ShopArt, title: "g_intro_p4_title", text: "g_intro_p4_desc" },
] as const;

/** Introduces the app in four pages. The last one offers to set up this device or to sign in. */
export function IntroScreen() {
  const { t } = useLang();
  const wide = useIsWide();
  // A window can be wide and low at once, such as a phone held sideways. The picture then keeps
  // the smaller height of 230.
  const isLow = useIsLowWindow();
  const [index, setIndex] = useState(0);
  // `index` stays between 0 and 3, since the dots exist just for real pages and the last page has
  // no button for the next. The fallback covers an index outside the list.
  const page = PAGES[index] ?? PAGES[0];
  const isLast = index === PAGES.length - 1;
  // False in a narrow window, which React Native skips in a list of styles. The content and the
  // footer share this value so that their edges line up.
  const columnStyle = wide && wideCenterSm;

  return (
    <ScreenRoot style={styles.screen}>
      <ScrollView contentContainerStyle={[styles.content, wide && styles.contentWide, columnStyle]}>
        <BrandName />
        <page.Picture height={wide && !isLow ? 320 : 230} />
        <AppText
          accessibilityRole="header"
          weight="bold"
          size={wide ? 28 : 24}
          color={BLUE}
          style={styles.title}
        >
          {t(page.title)}
        </AppText>
        <AppText
          size={wide ? 16 : 14}
          color="#757575"
          style={[styles.text, wide && styles.textWide]}
        >
          {t(page.text)}
        </AppText>
        <View style={styles.gap} />
        <View style={styles.dots}>
          {PAGES.map(({ title }, pageIndex) => (
            <TouchableOpacity
              key={title}
              accessibilityRole="button"
              accessibilityLabel={t(title)}
              aria-current={pageIndex === index}
              onPress={() => setIndex(pageIndex)}
              style={styles.dotArea}
            >
              <View style={[styles.dot, pageIndex === index && styles.currentDot]} />
            </TouchableOpacity>
          ))}
        </View>
      </ScrollView>
      <View style={[styles.footer, columnStyle]}>
        {isLast ? (
          <>
            <AppButton
              title={t("g_intro_create")}
              onPress={() => openRoute("Install")}
              style={[styles.button, styles.outlined]}
              textStyle={styles.outlinedText}
            />
            <AppButton
              title={t("g_intro_login")}
              onPress={() => openRoute("Login")}
              style={styles.button}
            />
          </>
        ) : (
          <AppButton
            title={t("g_intro_next")}
            onPress={() => setIndex(index + 1)}
            style={styles.button}
          />
        )}
      </View>
    </ScreenRoot>
  );
}

/**
 * Has to stand above `styles`, which reads it as soon as the module loads. The component can use
 * it from further up, because its body runs later.
 */
const BLUE = "#1E88E5";

/**
 * `gap` takes up the spare height and so pushes the dots down to the footer; this needs `flexGrow`
 * on the content. The area around a plain dot is 8 + 2 × 18 = 44 high and 8 + 2 × 8 = 24 wide.
 */
const styles = StyleSheet.create({
  screen: { backgroundColor: colors.card },
  content: { flexGrow: 1, alignItems: "center", paddingHorizontal: 20, paddingTop: 48 },
  contentWide: { paddingTop: 24 },
  title: { marginTop: 12, textAlign: "center" },
  text: { marginTop: 8, lineHeight: 22, textAlign: "center" },
  textWide: { lineHeight: 24 },
  gap: { flexGrow: 1, minHeight: 40 },
  dots: { flexDirection: "row", alignItems: "center" },
  // Large enough to be tapped, without overlapping the next one.
  dotArea: { paddingVertical: 18, paddingHorizontal: 8 },
  dot: { width: 8, height: 8, borderRadius: radius.pill, backgroundColor: "#D5D5D5" },
  currentDot: { width: 26, backgroundColor: colors.orange },
  footer: { gap: 12, paddingHorizontal: 20, paddingBottom: 20 },
  button: { height: 52, borderRadius: 26 },
  outlined: { borderWidth: 1.5, borderColor: BLUE, backgroundColor: colors.white },
  outlinedText: { fontSize: 16, color: BLUE },
});
