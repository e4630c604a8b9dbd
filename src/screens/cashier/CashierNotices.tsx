import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { getTerminal } from "../../session/binding";
import type { CashierShiftState } from "../../shop/drawer/shiftGuard";
import { shiftClosedText } from "../../shop/drawer/tillBlock";
import { AppText } from "../../ui/AppText";
import { BlockedScreen } from "../../ui/BlockedScreen";
import { AppButton } from "../../ui/Button";
import { Clock, CloudOff, Lock } from "../../ui/icons";
import { NoticeBand } from "../../ui/NoticeBand";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { openRoute } from "../navigation";
import type { useTerminalAccess } from "./useTerminalAccess";

/**
 * Whether the shift was closed. False if the branch has never had a shift, or if that isn't known.
 */
export function wasShiftClosed(shift: CashierShiftState | null): boolean {
  return shift?.hasHistory === true && !shift.open;
}

export function isTerminalUnbound(): boolean {
  return getTerminal().branchId === "";
}

/**
 * Shown in place of the cashier screen if the user has no valid grant (the right to sign in on this
 * terminal), for example because it has expired.
 */
export function AccessDeniedScreen({ checkTerminalAccess }: ReturnType<typeof useTerminalAccess>) {
  const { t } = useLang();
  return (
    <BlockedScreen
      icon={Lock}
      title={t("grant_blocked")}
      text={`${t("grant_code_block")}: ${t("grant_blocked_msg")}`}
      action={{ title: t("edc_retry"), onPress: checkTerminalAccess }}
      secondAction={{ title: t("grant_open_login"), onPress: () => openRoute("Login") }}
    />
  );
}

export function ShiftClosedScreen() {
  const { t } = useLang();
  return (
    <BlockedScreen
      icon={Clock}
      tone="amber"
      title={t("dash_shift_closed")}
      text={shiftClosedText()}
      action={{ title: t("shf_open_btn"), onPress: () => openRoute("Shift") }}
    />
  );
}

/**
 * Notices above the menu, for example that this device can't take payments now. The menu can still
 * be used.
 */
export function CashierNotices({ isSyncBlocked }: { isSyncBlocked: boolean }) {
  const { t } = useLang();
  const [wasBlocked, setWasBlocked] = useState(isSyncBlocked);
  if (isSyncBlocked && !wasBlocked) setWasBlocked(true);
  return (
    <>
      {isSyncBlocked ? (
        <NoticeBand
          isFlat
          tone="next"
          icon={CloudOff}
          text={`${t("sync.blocked")} - ${t("sync.openSync")}`}
          onPress={() => openRoute("Sync")}
        />
      ) : wasBlocked ? (
        // The notice stays until this cashier screen is closed. Otherwise the menu would move up
        // under the user's finger.
        <NoticeBand isFlat tone="green" text={t("syncedAgain")} />
      ) : null}
      {isTerminalUnbound() ? (
        <View style={styles.notice}>
          <View style={styles.words}>
            <AppText weight="bold" size={15}>
              {t("terminal_unbound_title")}
            </AppText>
            <AppText color={colors.muted}>{t("terminal_unbound_hint")}</AppText>
          </View>
          <AppButton
            size="sm"
            fullWidth={false}
            title={t("inst_claim_btn")}
            onPress={() => openRoute("Install")}
          />
        </View>
      ) : null}
    </>
  );
}

const styles = StyleSheet.create({
  notice: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    paddingVertical: 10,
    paddingHorizontal: 16,
    backgroundColor: colors.paleAmber,
  },
  words: { flex: 1 },
});
