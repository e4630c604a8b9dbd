/*
 * Lays out the groups of settings in three columns on a wide window, and otherwise in one column
 * of limited width. The terminal's tag and binding are read during rendering instead of being kept
 * in state, so `useRenderOnChange` has to trigger a new render when they may have changed. Taps on
 * the version text go to `useServerReveal`, whose flag is handed to `ServerSection` to show its
 * buttons. Revealing them asks for permission once, and choosing a server there asks again.
 */
import { useFocusEffect } from "@react-navigation/native";
import { useCallback, useEffect, useReducer, useRef, useState } from "react";
import { StyleSheet, TouchableOpacity, View } from "react-native";
import { getTerminal } from "../../session/binding";
import { subscribeDeviceRole } from "../../session/device/deviceRole";
import { getBoundOrDeviceTag } from "../../session/device/deviceTag";
import { isViewOnlyTag } from "../../session/device/terminalTag";
import { subscribeSession } from "../../session/session";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { ConnectionBadge } from "../../ui/ConnectionBadge";
import { LogOut } from "../../ui/icons";
import { LinkRow } from "../../ui/LinkRow";
import { ScrollView } from "../../ui/scrolling";
import { colors, useIsWide } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useConnectivity } from "../../ui/useConnectivity";
import { useLang } from "../../ui/useLang";
import { getOutletName } from "../home/headerNames";
import { ScreenWithDrawerMenu } from "../home/ScreenWithDrawerMenu";
import { signOutUser } from "../home/signOutUser";
import { openRoute } from "../navigation";
import { DisplayGroup, HelpGroup, OperationGroup, PrintGroup } from "./groups";
import { guardSettingsEdit } from "./guardSettingsEdit";
import { ServerSection } from "./ServerSection";
import { SettingsGroup } from "./SettingsGroup";
import { SyncSection } from "./SyncSection";
import { TerminalSection } from "./TerminalSection";

/** The window width from which the groups are in three columns. */
const THREE_COLUMNS = 1100;
/**
 * After this many taps on the version text, a user who may change settings can choose another
 * server.
 */
const TAPS_TO_REVEAL = 5;

export function SettingsScreen() {
  const { t } = useLang();
  const hasColumns = useIsWide(THREE_COLUMNS);
  const connectivity = useConnectivity();
  const [isRevealed, tapVersion] = useServerReveal();
  const [isSigningOut, run] = useBusy();
  useRenderOnChange();
  // Read on every render, so it follows the changes that `useRenderOnChange` reports.
  const tag = getBoundOrDeviceTag();

  // A device with a view-only tag gets no terminal row or terminal section, but keeps the server
  // and sync sections.
  const terminal = (
    <SettingsGroup title={t("settings.terminalServer")}>
      {isViewOnlyTag(tag) ? null : <TerminalRow />}
      {isViewOnlyTag(tag) ? null : <TerminalSection tag={tag} />}
      <ServerSection isRevealed={isRevealed} />
      <SyncSection />
    </SettingsGroup>
  );
  // Made once here because its place depends on the layout: under the first column when there are
  // three, or below all groups when there is one. While signing out, the button is disabled and
  // shows "…", so that it can't be pressed twice.
  const signOutAndVersion = (
    <View>
      <AppButton
        size="md"
        variant="danger"
        icon={LogOut}
        disabled={isSigningOut}
        title={isSigningOut ? "…" : t("settings.logout")}
        onPress={() => run(signOutUser)}
      />
      <TouchableOpacity accessible={false} onPress={tapVersion} style={styles.version}>
        <AppText size={14} color={colors.muted}>
          v1.0.0 - tamboru-order
        </AppText>
      </TouchableOpacity>
    </View>
  );

  return (
    <ScreenWithDrawerMenu
      title={t("settings.title")}
      sub={getOutletName()}
      right={hasColumns ? <ConnectionBadge connectivity={connectivity} /> : null}
    >
      <ScrollView contentContainerStyle={styles.content}>
        <View style={hasColumns ? styles.columns : styles.oneColumn}>
          <View style={[styles.groups, hasColumns && styles.column]}>
            {terminal}
            {hasColumns ? signOutAndVersion : null}
          </View>
          <View style={[styles.groups, hasColumns && styles.column]}>
            <PrintGroup />
            <OperationGroup />
          </View>
          <View style={[styles.groups, hasColumns && styles.column]}>
            <DisplayGroup />
            <HelpGroup />
          </View>
          {hasColumns ? null : signOutAndVersion}
        </View>
      </ScrollView>
    </ScreenWithDrawerMenu>
  );
}

/**
 * Shows the claimed terminal and opens the branch selection. For code T01 in the branch Kemang the
 * detail is "T01 - Kemang". Without a branch name the id takes its place, and without a code the
 * row says that no terminal is claimed.
 */
function TerminalRow() {
  const { t } = useLang();
  const { terminalCode, branchName, branchId } = getTerminal();
  return (
    <LinkRow
      title={t("settings.terminal")}
      detail={
        terminalCode
          ? `${terminalCode} - ${branchName || branchId || "-"}`
          : t("settings.notClaimed")
      }
      onPress={() => openRoute("SelectBranch")}
    />
  );
}

/**
 * Counts taps on the version text. After `TAPS_TO_REVEAL` of them, `isRevealed` is true until the
 * screen closes, if the user may change settings.
 */
function useServerReveal(): [isRevealed: boolean, tap: () => void] {
  const [isRevealed, setIsRevealed] = useState(false);
  // A ref, since counting a tap changes nothing on the screen and needs no render.
  const taps = useRef(0);
  const tap = async () => {
    // Counts 1, 2, 3, 4 and then 0, so the fifth tap is the one that finds 0 below.
    taps.current = (taps.current + 1) % TAPS_TO_REVEAL;
    // The guard is asked last, so it isn't bothered on the other taps or once the buttons are
    // shown. If it refuses, the count is already back at 0 and five more taps ask again.
    if (taps.current === 0 && !isRevealed && (await guardSettingsEdit())) setIsRevealed(true);
  };
  return [isRevealed, tap];
}

/**
 * Renders the screen again when it comes to the front, and when the session or the device's role
 * changes.
 */
function useRenderOnChange(): void {
  // The count itself is not read. It grows so that React sees a new state and renders.
  const [, renderAgain] = useReducer((count: number) => count + 1, 0);
  // The callback must stay the same between renders. A new one would run the effect again after
  // each render, and as the effect itself renders, that would never end.
  useFocusEffect(useCallback(renderAgain, []));
  useEffect(() => {
    // Both subscriptions end when the screen is unmounted, so that no change reaches a screen that
    // is gone.
    const stops = [subscribeSession(renderAgain), subscribeDeviceRole(renderAgain)];
    return () => {
      for (const stop of stops) stop();
    };
  }, []);
}

const styles = StyleSheet.create({
  content: { padding: 12, paddingTop: 10, paddingBottom: 16 },
  columns: { flexDirection: "row", gap: 16, paddingHorizontal: 4 },
  oneColumn: { gap: 14, width: "100%", maxWidth: 640, alignSelf: "center" },
  groups: { gap: 14 },
  column: { flex: 1 },
  version: { minHeight: 44, alignItems: "center", justifyContent: "center" },
});
