import { useCallback, useEffect, useMemo, useState } from "react";
import { StyleSheet, View } from "react-native";
import {
  type AppLogRecord,
  clearAppLog,
  formatLog,
  type LogLevel,
  loadAppLog,
} from "../../base/appLog";
import { shareReceipt } from "../../shop/printing/shareReceipt";
import { AppText } from "../../ui/AppText";
import { ChoiceChips } from "../../ui/ChoiceChips";
import { ScrollText } from "../../ui/icons";
import { Screen } from "../../ui/Screen";
import { FlatList } from "../../ui/scrolling";
import { TextLink } from "../../ui/TextLink";
import { colors, wideCenterLg } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { whenLoaded } from "../../ui/whenLoaded";
import { goBack } from "../navigation";
import { LogCard } from "./LogCard";
import { LogEntrySheet } from "./LogEntrySheet";

const LEVELS = ["ALL", "INFO", "WARN", "ERROR"] as const satisfies ("ALL" | LogLevel)[];
const TAGS = ["semua", "sync", "sales", "printer", "shift", "display"] as const;

/** Lists the app's log entries, to help find faults. */
export function LogScreen() {
  const { t } = useLang();
  const [records, setRecords] = useState<AppLogRecord[] | null>(null);
  const [level, setLevel] = useState<(typeof LEVELS)[number]>("ALL");
  const [tag, setTag] = useState<(typeof TAGS)[number]>("semua");
  const [shownRecord, setShownRecord] = useState<AppLogRecord | null>(null);

  useEffect(() => whenLoaded(loadAppLog(), setRecords), []);

  const found = useMemo(
    () =>
      records?.filter(
        (record) =>
          (level === "ALL" || record.level === level) && (tag === "semua" || record.tag === tag),
      ) ?? [],
    [records, level, tag],
  );
  const levelTexts = {
    ALL: t("common.all"),
    INFO: t("log.info"),
    WARN: t("log.warn"),
    ERROR: t("log.error"),
  };
  const hint = t("log.tapDetail");
  const close = useCallback(() => setShownRecord(null), []);
  const clear = () => {
    setRecords([]);
    close();
    void clearAppLog();
  };

  return (
    <Screen
      title={t("log.title")}
      sub={t("log.sub")}
      onBack={goBack}
      right={
        <View style={styles.actions}>
          <TextLink
            title={t("log.export")}
            color={colors.white}
            onPress={() => shareReceipt(formatLog(found) || t("log.noLog"))}
          />
          <TextLink title={t("log.clear")} color={colors.white} onPress={clear} />
        </View>
      }
    >
      <FlatList
        data={found}
        keyExtractor={({ id }) => id}
        renderItem={({ item }) => (
          <LogCard
            record={item}
            levelText={levelTexts[item.level]}
            hint={hint}
            onPress={setShownRecord}
          />
        )}
        ListHeaderComponent={
          <View style={styles.filters}>
            <ChoiceChips
              choices={LEVELS}
              labelOf={(each) => levelTexts[each]}
              chosen={level}
              onChoose={setLevel}
            />
            <ChoiceChips
              choices={TAGS}
              labelOf={(each) => (each === "semua" ? t("common.all") : `#${each}`)}
              chosen={tag}
              onChoose={setTag}
            />
          </View>
        }
        ListEmptyComponent={
          records ? (
            <View style={styles.empty}>
              <ScrollText color={colors.faint} size={48} />
              <AppText weight="bold" size={18}>
                {t("log.noLog")}
              </AppText>
              <AppText color={colors.muted}>{t("log.noLogSub")}</AppText>
            </View>
          ) : null
        }
        contentContainerStyle={[styles.content, wideCenterLg]}
      />
      {shownRecord ? (
        <LogEntrySheet
          record={shownRecord}
          levelText={levelTexts[shownRecord.level]}
          onClose={close}
        />
      ) : null}
    </Screen>
  );
}

const styles = StyleSheet.create({
  actions: { flexDirection: "row", gap: 12 },
  content: { gap: 10, padding: 16, paddingBottom: 24 },
  filters: { gap: 12, marginBottom: 6 },
  empty: { alignItems: "center", gap: 8, paddingVertical: 64 },
});
