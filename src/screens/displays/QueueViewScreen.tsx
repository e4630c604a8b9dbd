/*
 * Renders the queue board of the branch that this device is bound to. The binding gives the
 * branch, `useQueueBoard` gives its lists and how fresh they are, and the flags derived from these
 * choose between the columns, an empty state and warnings. A missing binding and a lost backend
 * each have their own banner, and the small warning in the head is left for the remaining cases.
 */
import { StyleSheet, View } from "react-native";
import { getTerminal } from "../../session/binding";
import { outdatedWarning } from "../../shop/displays/freshness";
import { AppText } from "../../ui/AppText";
import { DisplayWarning } from "../../ui/DisplayWarning";
import { EmptyState } from "../../ui/EmptyState";
import { Users } from "../../ui/icons";
import { LanguageSwitch } from "../../ui/LanguageSwitch";
import { colors, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { LongPressMenu } from "./LongPressMenu";
import { QueueColumns } from "./QueueColumns";
import { useIsBackendCutOff } from "./useBackendReach";
import { useQueueBoard } from "./useQueueBoard";
import { useRegularRender } from "./useRegularRender";
import { useWallLayout } from "./useWallLayout";
import { WallScreen } from "./WallScreen";

/** The queue board: guests see here whether their order is ready. */
export function QueueViewScreen() {
  const { t } = useLang();
  const wide = useIsWide();
  const { isTablet, size } = useWallLayout();
  // `staleWarning` is worked out while rendering, so its text can only change when the screen
  // renders again, even if no new lists arrive.
  useRegularRender();
  const isCutOff = useIsBackendCutOff();
  const { branchId, branchName } = getBoundBranch();
  const { lists, isLive, heardAt } = useQueueBoard(branchId);
  // Shown in one place at a time: as the age in the offline banner while the backend is cut off,
  // otherwise in the head. An unbound device doesn't show it in the head.
  const staleWarning = outdatedWarning(isLive, heardAt);
  const isUnbound = branchId === "";
  // `null` lists are not the same as empty ones: they leave the space below the head blank, so
  // that guests aren't told that the queue is empty before its lists are there.
  const isEmpty = lists !== null && lists.preparing.length + lists.ready.length === 0;
  return (
    <WallScreen>
      <View style={[styles.head, wide && styles.headWide]}>
        <LongPressMenu style={[styles.name, wide && styles.nameWide]}>
          <AppText
            accessibilityRole="header"
            weight="bold"
            size={size(40, 22)}
            color={colors.navyDark}
          >
            {t("queue_title")}
          </AppText>
          <AppText size={size(24, 14)} color={colors.muted} numberOfLines={1} style={styles.branch}>
            {[t("queue_branch"), branchName].filter(Boolean).join(" · ")}
          </AppText>
        </LongPressMenu>
        {staleWarning && !isCutOff && !isUnbound ? (
          <AppText size={size(16, 12)} color={colors.muted}>
            {staleWarning}
          </AppText>
        ) : null}
        <LanguageSwitch />
      </View>
      {isUnbound ? <DisplayWarning text={t("disp_unpaired")} /> : null}
      {isCutOff ? <DisplayWarning text={t("disp_offline_banner")} age={staleWarning} /> : null}
      {isEmpty || isUnbound ? (
        <EmptyState icon={Users} title={t("queue_empty")} isLarge={isTablet} />
      ) : lists ? (
        <QueueColumns lists={lists} />
      ) : null}
    </WallScreen>
  );
}

/**
 * Trims the name, so that one of spaces only becomes "" and `filter(Boolean)` drops it together
 * with the dot before it.
 */
function getBoundBranch(): { branchId: string; branchName: string } {
  const { branchId, branchName } = getTerminal();
  return { branchId, branchName: branchName.trim() };
}

const styles = StyleSheet.create({
  head: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: 64,
    paddingHorizontal: 16,
  },
  headWide: { gap: 24, height: 72, paddingHorizontal: 32 },
  name: { flex: 1 },
  nameWide: { flexDirection: "row", alignItems: "baseline", gap: 20 },
  branch: { flexShrink: 1 },
});
