import { StyleSheet, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { Panel } from "../../ui/Panel";
import { TotalRow } from "../../ui/TotalRow";
import { colors, radius } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { PushPullButtons } from "./PushPullButtons";
import type { usePushAndPull } from "./usePushAndPull";

type PushPullPanelProps = { exchange: ReturnType<typeof usePushAndPull>; lastPush: string };

/** Shows when data was last pushed and pulled, with buttons that do it now. */
export function PushPullPanel({ exchange, lastPush }: PushPullPanelProps) {
  const { t } = useLang();
  const { message, lastPull } = exchange;
  return (
    <Panel title={t("sync.watermark")}>
      <TotalRow label={t("sync.lastPush")} amount={lastPush} />
      <TotalRow label={t("sync.lastPull")} amount={lastPull || t("sync_never")} />
      <PushPullButtons exchange={exchange} />
      {message ? (
        <View
          accessibilityLiveRegion="polite"
          style={[styles.message, { backgroundColor: grounds[message.tone] }]}
        >
          <AppText weight="medium" color={inks[message.tone]} style={styles.messageText}>
            {message.text}
          </AppText>
        </View>
      ) : null}
    </Panel>
  );
}

const grounds = { busy: colors.paleBlue, good: colors.paleGreen, bad: colors.paleRed };
const inks = { busy: colors.blueDark, good: colors.greenDark, bad: colors.red };

const styles = StyleSheet.create({
  message: { padding: 12, borderRadius: radius.lg },
  messageText: { lineHeight: 20 },
});
