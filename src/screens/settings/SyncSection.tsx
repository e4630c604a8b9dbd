/*
 * Puts pushing, pulling and the terminal check into one section of the settings. The work is done
 * by two hooks shared with the sync folder, `usePushAndPull` and `useTerminalCheck`, and this code
 * supplies short texts and draws their state. The outcome of a push or pull appears as one
 * coloured message, and a confirmed terminal has its own line below.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { getLastSync } from "../../backend/outbox/syncState";
import { tr } from "../../base/i18n/lookup";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { PushPullButtons } from "../sync/PushPullButtons";
import { type PushPullTexts, usePushAndPull } from "../sync/usePushAndPull";
import { useTerminalCheck } from "../sync/useTerminalCheck";

/**
 * Each entry turns one outcome into a single line. A push with 3 sent and 1 failed gives both
 * counts, a pull gives just its time, and a failure with an empty reason falls back to the general
 * word for failed.
 */
const shortPushPullTexts = (): PushPullTexts => ({
  pushed: ({ sent, failed }) => `${tr("sync.sent")}: ${sent}, ${tr("sync.failed")}: ${failed}`,
  pulled: (_, time) => `${tr("sync.lastPull")}: ${time}`,
  pushFailed: (reason) => reason || tr("sync.failed"),
  pullFailed: (reason) => reason || tr("sync.failed"),
});

/**
 * The keys are the tones that a message can have, so a new tone needs a colour here.
 */
const inks = { busy: colors.muted, good: colors.greenDark, bad: colors.red };

/**
 * A short version of the sync screen, with buttons that push, pull, and tell the backend that this
 * device uses the terminal.
 */
export function SyncSection() {
  const { t } = useLang();
  // The function itself is passed, so React calls it for the first render and not on later ones.
  const [lastPush, setLastPush] = useState(getLastSync);
  // The callback reads the time of the last sync again, and keeps the one on show if there is none
  // to read.
  const exchange = usePushAndPull(shortPushPullTexts(), () =>
    setLastPush((last) => getLastSync() || last),
  );
  const { message } = exchange;
  const terminal = useTerminalCheck();

  return (
    <View style={styles.section}>
      <View>
        <AppText weight="semibold" size={16}>
          {t("sync.title")}
        </AppText>
        <AppText size={14} color={colors.muted}>
          {lastPush ? `${t("sync.lastPush")}: ${lastPush}` : t("settings.syncSub")}
        </AppText>
      </View>
      <PushPullButtons isQuiet exchange={exchange} />
      {message ? (
        <AppText accessibilityLiveRegion="polite" weight="semibold" color={inks[message.tone]}>
          {message.text}
        </AppText>
      ) : null}
      <View style={styles.row}>
        <AppText size={14} color={colors.muted} style={styles.words}>
          {terminal.versions
            ? `${t("about.terminal")} - POS ${terminal.versions}`
            : t("about.terminal")}
        </AppText>
        <AppButton
          size="sm"
          variant="secondary"
          fullWidth={false}
          title={t("vou_check")}
          disabled={terminal.busy}
          onPress={terminal.verify}
          style={styles.check}
        />
      </View>
      {terminal.isVerified ? (
        <AppText accessibilityLiveRegion="polite" weight="semibold" color={colors.greenDark}>
          {t("term_verify_ok")}
        </AppText>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  section: { gap: 8, paddingVertical: 10 },
  row: { flexDirection: "row", alignItems: "center", gap: 8 },
  words: { flex: 1 },
  check: { minWidth: 84, height: 44 },
});
