/*
 * Fills a wall screen with promotion slides and a navy panel that holds the shop's name, some
 * facts and the button for staff. The content comes from the terminal's binding, the pulled
 * showcase and the queue of the branch, and has fallbacks for a missing name, showcase or queue.
 * Both halves are built first and then placed according to the layout: side by side on a tablet,
 * stacked on an upright one, and in a scrolling page on smaller devices. The order button keeps
 * its own message and busy state, and opens the cashier screen only after the shift check
 * succeeds.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { getTimezoneShort } from "../../base/time/zone";
import { getBinding, getTerminal } from "../../session/binding";
import { getBoundOrDeviceTag } from "../../session/device/deviceTag";
import { isViewOnlyTag } from "../../session/device/terminalTag";
import { normalizeMerchantType } from "../../session/merchantType";
import { loadIdleScreenContent } from "../../shop/displays/idleScreenContent";
import { ensureShiftOpen } from "../../shop/drawer/shiftGuard";
import { shiftClosedText } from "../../shop/drawer/tillBlock";
import { AppText } from "../../ui/AppText";
import { BrandLogo } from "../../ui/BrandLogo";
import { AppButton } from "../../ui/Button";
import { DisplayWarning } from "../../ui/DisplayWarning";
import { ChefHat, Clock, type Icon, Users, Wifi } from "../../ui/icons";
import { LanguageSwitch } from "../../ui/LanguageSwitch";
import { ScrollView } from "../../ui/scrolling";
import { colors } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { openCashierScreen, openRoute } from "../navigation";
import { PromoSlides } from "./PromoSlides";
import { useIsBackendCutOff } from "./useBackendReach";
import { usePulledData } from "./usePulledData";
import { useQueueBoard } from "./useQueueBoard";
import { useRegularRender } from "./useRegularRender";
import { useWallLayout } from "./useWallLayout";
import { WallScreen } from "./WallScreen";

/**
 * A screen for guests on a till that isn't in use, for example with promotions and the length of
 * the queue. Staff open it from the settings.
 */
export function IdleScreen() {
  const { t } = useLang();
  const { isTablet: wide, isUpright, scale } = useWallLayout();
  useRegularRender();
  const isCutOff = useIsBackendCutOff();
  // An empty `branchId` means that the terminal isn't bound. It still goes to the queue hook, and
  // the screen shows a warning for it.
  const { branchId, branchName } = getTerminal();
  // Without loaded content there are no promotions and the row for the wifi is left out.
  const showcase = usePulledData(loadIdleScreenContent);
  const { lists } = useQueueBoard(branchId);
  const shop = branchName.trim() || t("disp_shop");
  const promotions = showcase?.promotions ?? [];
  const servesFood = normalizeMerchantType(getBinding()?.merchantType) === "RESTAURANT";
  // The slides are never empty. Without promotions there is a single one, with the shop's name in
  // the place of the code and the welcome as its text.
  const slides = promotions.length > 0 ? promotions : [{ code: shop, name: t("idle_welcome") }];

  // The fixed width applies only where the panel stands beside the slides: at a scale of 0.5 it is
  // 232. The queue's label says that the number is old only if there are lists to be old. Without
  // lists the count is 0 and the label stays plain.
  const shopSide = (
    <View
      style={[styles.shop, wide && styles.shopWide, wide && !isUpright && { width: 464 * scale }]}
    >
      <View style={styles.top}>
        <BrandLogo width={wide ? 104 * scale : 64} onNavy />
        <LanguageSwitch onNavy />
      </View>
      <AppText
        accessibilityRole="header"
        weight="bold"
        size={wide ? 42 * scale : 26}
        color={colors.white}
      >
        {shop}
      </AppText>
      <AppText size={wide ? 24 * scale : 16} color={colors.navyTint}>
        {t("idle_welcome")}
      </AppText>
      <View style={styles.facts}>
        <Fact
          icon={Clock}
          label={t("idle_hours")}
          value={fillPlaceholders(t("idle_hours_val"), { tz: getTimezoneShort() })}
        />
        {showcase?.wifi ? <Fact icon={Wifi} label={t("idle_wifi")} value={showcase.wifi} /> : null}
        <Fact
          icon={servesFood ? ChefHat : Users}
          label={
            isCutOff && lists ? `${t("idle_queue")} · ${t("idle_stale_queue")}` : t("idle_queue")
          }
          value={`${lists?.preparing.length ?? 0} ${t("idle_queue_suffix")}`}
        />
      </View>
      {isViewOnlyTag(getBoundOrDeviceTag()) ? null : <OrderButton />}
      <AppText size={14} color={colors.navyTint} style={styles.hint}>
        {t("idle_hint")}
      </AppText>
    </View>
  );
  // A fragment keeps the slides and the panel direct children of whichever container is used
  // below, so its direction and their own flex styles apply to them. A wrapping View would break
  // that.
  const content = (
    <>
      <PromoSlides slides={slides} servesFood={servesFood} />
      {shopSide}
    </>
  );
  // The two warnings are independent, so both can be shown at once.
  return (
    <WallScreen>
      {isCutOff ? <DisplayWarning text={t("disp_offline_banner")} /> : null}
      {branchId === "" ? <DisplayWarning text={t("terminal_unbound_hint")} /> : null}
      {wide ? (
        <View style={[styles.columns, isUpright && styles.upright]}>{content}</View>
      ) : (
        <ScrollView contentContainerStyle={styles.page}>{content}</ScrollView>
      )}
    </WallScreen>
  );
}

/**
 * The icon is renamed because JSX takes a tag in lower case for a built-in element, not for a
 * variable.
 */
function Fact({ icon: Sign, label, value }: { icon: Icon; label: string; value: string }) {
  const { isTablet: wide, scale } = useWallLayout();
  // On a tablet the height is only a starting point, as the row may shrink to 48. At scale 1 it
  // starts at 79; at 0.5 the computed 39.5 is raised to 48.
  return (
    <View style={[styles.fact, wide && [styles.factWide, { height: 79 * scale }]]}>
      <Sign size={wide ? 28 * scale : 22} color={colors.navyTint} />
      <View style={styles.words}>
        <AppText size={wide ? 18 * scale : 13} color={colors.navyTint}>
          {label}
        </AppText>
        <AppText
          weight="semibold"
          size={wide ? 26 * scale : 17}
          color={colors.white}
          numberOfLines={1}
        >
          {value}
        </AppText>
      </View>
    </View>
  );
}

/** Opens the cashier screen, or the shift screen if no shift is open. */
function OrderButton() {
  const { t } = useLang();
  const { isTablet: wide, scale } = useWallLayout();
  const [message, setMessage] = useState("");
  const [isBusy, run] = useBusy();
  const startOrder = async () => {
    // The check gets `setMessage` so that it can report to the guest-facing screen itself. If it
    // fails, the function stops here and leaves that message in place.
    if (!(await ensureShiftOpen({ navigate: openRoute }, shiftClosedText(), setMessage))) return;
    // An earlier message is cleared before leaving, so it isn't still there if this screen is
    // shown again without a new mount.
    setMessage("");
    openCashierScreen();
  };
  return (
    <>
      {message ? (
        <AppText
          accessibilityRole="alert"
          weight="semibold"
          size={wide ? 18 : 15}
          style={styles.message}
        >
          {message}
        </AppText>
      ) : null}
      <AppButton
        size="xl"
        title={t("idle_cta")}
        disabled={isBusy}
        onPress={() => run(startOrder)}
        style={wide && [styles.button, { height: 96 * scale }]}
        textStyle={wide && { fontSize: 28 * scale }}
      />
    </>
  );
}

/**
 * Later entries in a style array win, so `shopWide` must come after `shop`: it turns off the
 * growing that lets the panel fill a small page. The suffix 33 on the border colour is its
 * opacity, 51 of 255 or 20 %, which needs `navyTint` to be a hex colour of six digits.
 */
const styles = StyleSheet.create({
  columns: { flex: 1, flexDirection: "row" },
  upright: { flexDirection: "column" },
  page: { flexGrow: 1 },
  shop: { flexGrow: 1, gap: 6, padding: 16, backgroundColor: colors.navy },
  shopWide: { flexGrow: 0, padding: 32, paddingTop: 24, paddingBottom: 20 },
  top: { flexDirection: "row", justifyContent: "space-between", marginBottom: 14 },
  facts: { flexGrow: 1, flexShrink: 1, justifyContent: "flex-end", marginTop: 12, marginBottom: 6 },
  fact: {
    flexDirection: "row",
    alignItems: "center",
    gap: 14,
    minHeight: 56,
    borderTopWidth: 1,
    borderColor: `${colors.navyTint}33`,
  },
  // These rows shrink when a warning above the columns needs room.
  factWide: { flexShrink: 1, gap: 18, minHeight: 48 },
  words: { flex: 1 },
  hint: { marginTop: 6, textAlign: "center" },
  button: { borderRadius: 20 },
  message: {
    paddingVertical: 8,
    paddingHorizontal: 12,
    borderRadius: 8,
    overflow: "hidden",
    color: colors.red,
    backgroundColor: colors.paleRed,
  },
});
