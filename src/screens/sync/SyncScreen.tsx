import { ActivityIndicator, StyleSheet, View } from "react-native";
import { getLastSync, syncWarnLevel } from "../../backend/outbox/syncState";
import { AppText } from "../../ui/AppText";
import { Screen } from "../../ui/Screen";
import { FlatList, ScrollView } from "../../ui/scrolling";
import { colors, useHasSideColumn, wideCenterLg, wideCenterSm } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { goBack } from "../navigation";
import { AutoPushPanel } from "./AutoPushPanel";
import { OutboxCard } from "./OutboxCard";
import { describeOutboxItem } from "./outboxView";
import { PushPullPanel } from "./PushPullPanel";
import { detailedPushPullTexts } from "./pushPullTexts";
import { QueueSummary } from "./QueueSummary";
import { SyncWarning } from "./SyncWarning";
import { TerminalCheckPanel } from "./TerminalCheckPanel";
import { usePushAndPull } from "./usePushAndPull";
import { useSyncQueue } from "./useSyncQueue";

/** Shows what hasn't been sent to the backend yet, and lets the user push and pull. */
export function SyncScreen() {
  const { t, lang } = useLang();
  const hasTwoColumns = useHasSideColumn();
  const [queue, refresh] = useSyncQueue();
  const exchange = usePushAndPull(detailedPushPullTexts(), refresh);
  const statusTexts = {
    terkirim: t("sync.sent"),
    gagal: t("sync.failed"),
    antre: t("sync.queued"),
  };
  // Until the stored times are loaded, it looks as if the device had never reached the backend. So
  // there is no warning before that.
  const level = queue ? syncWarnLevel() : "ok";
  const lastPush = queue ? getLastSync() || t("sync_never") : "";

  const controls = (
    <>
      {level === "ok" ? null : <SyncWarning level={level} />}
      <PushPullPanel exchange={exchange} lastPush={lastPush} />
      <TerminalCheckPanel />
      <AutoPushPanel />
    </>
  );

  return (
    <Screen title={t("sync.title")} sub={t("sync.sub")} onBack={goBack}>
      <View style={[styles.columns, wideCenterLg]}>
        {hasTwoColumns ? (
          <ScrollView style={styles.controls} contentContainerStyle={styles.content}>
            {controls}
          </ScrollView>
        ) : null}
        <FlatList
          data={queue?.items}
          keyExtractor={({ id }) => id}
          renderItem={({ item }) => (
            <OutboxCard
              item={describeOutboxItem(item, lang)}
              statusText={statusTexts[item.status] ?? statusTexts.antre}
            />
          )}
          ListHeaderComponent={
            <View style={styles.group}>
              {hasTwoColumns ? null : controls}
              {queue ? (
                <QueueSummary queue={queue} />
              ) : (
                <ActivityIndicator color={colors.orange} style={styles.spinner} />
              )}
            </View>
          }
          ListFooterComponent={
            <AppText size={13} color={colors.muted} style={styles.foot}>
              {t("sync_foot")}
            </AppText>
          }
          style={styles.queue}
          contentContainerStyle={[styles.content, !hasTwoColumns && wideCenterSm]}
        />
      </View>
    </Screen>
  );
}

const styles = StyleSheet.create({
  columns: { flex: 1, flexDirection: "row" },
  controls: { flexGrow: 0, flexShrink: 0, width: 400 },
  queue: { flex: 1 },
  content: { gap: 12, padding: 16, paddingBottom: 24 },
  group: { gap: 12 },
  spinner: { marginVertical: 24 },
  foot: { lineHeight: 19 },
});
