import { useState } from "react";
import { StyleSheet, View } from "react-native";
import type { LocalOnlyRow } from "../../backend/outbox/localRows";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { AppText } from "../../ui/AppText";
import { CircleAlert, CircleCheck, Clock } from "../../ui/icons";
import { Panel } from "../../ui/Panel";
import { TextLink } from "../../ui/TextLink";
import { TotalRow } from "../../ui/TotalRow";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { RefusedCashCounts } from "../shift/RefusedCashCounts";
import { formatStoredTime } from "./outboxView";
import type { SyncQueue } from "./useSyncQueue";

/**
 * Shows how many outbox entries and changed database rows are unsent, and how many documents wait
 * for a printer. The sync screen lists the entries below this summary.
 */
export function QueueSummary({ queue }: { queue: SyncQueue }) {
  const { t } = useLang();
  const { items, rows, dirtyRows, prints, revokes, localOnly } = queue;
  const isStoreEmpty = rows + dirtyRows + prints === 0;
  const pendingText = (count: number) => `${count} ${t("sync.pending")}`;
  return (
    <>
      <QueueHeading queue={queue} />
      <RefusedCashCounts />
      {isStoreEmpty ? null : (
        <Panel>
          <TotalRow label="tr_kvoprocessqueue" amount={pendingText(rows)} />
          <TotalRow label="syncDate NULL" amount={pendingText(dirtyRows)} />
          <TotalRow label="tr_printqueue" amount={pendingText(prints)} />
        </Panel>
      )}
      {revokes.length > 0 ? (
        <Panel>
          <AppText>{`${t("action_logout")}: ${t("sync.pending")} (${revokes.length})`}</AppText>
        </Panel>
      ) : null}
      {localOnly.length > 0 ? <LocalOnlyPanel rows={localOnly} /> : null}
      {items.length === 0 && isStoreEmpty ? (
        <Panel style={styles.empty}>
          <CircleCheck color={colors.green} size={40} />
          <AppText size={15} style={styles.emptyText}>
            {t("sync.emptyQueue")}
          </AppText>
        </Panel>
      ) : null}
    </>
  );
}

function QueueHeading({ queue }: { queue: SyncQueue }) {
  const { t } = useLang();
  const { waiting, ofColleagues, localItems, hasFailures } = queue;
  const colleaguesText =
    ofColleagues > 0 ? ` · ${fillPlaceholders(t("sync_colleagues_n"), { n: ofColleagues })}` : "";
  const localText =
    localItems > 0 ? ` · ${fillPlaceholders(t("sync_local_n"), { n: localItems })}` : "";
  return (
    <View style={styles.heading}>
      {hasFailures ? (
        <CircleAlert color={colors.red} size={22} />
      ) : waiting > 0 ? (
        <Clock color={colors.amber} size={22} />
      ) : (
        <CircleCheck color={colors.green} size={22} />
      )}
      <AppText accessibilityRole="header" weight="bold" size={18} style={styles.headingText}>
        {`${t("sync.queue")} (${waiting} ${t("sync.pending")}${localText}${colleaguesText})`}
      </AppText>
    </View>
  );
}

const SHOWN_AT_FIRST = 3;

function LocalOnlyPanel({ rows }: { rows: readonly LocalOnlyRow[] }) {
  const { t, lang } = useLang();
  const [isOpen, setOpen] = useState(false);
  const shown = isOpen ? rows : rows.slice(0, SHOWN_AT_FIRST);
  return (
    <Panel title={`${t("sync.localOnlyTitle")} (${rows.length})`}>
      <AppText size={13} color={colors.muted} style={styles.note}>
        {t("sync.localOnlyDesc")}
      </AppText>
      {shown.map(({ id, tableName, op, createdAt }) => (
        <TotalRow
          key={id}
          label={`${tableName} · ${op}`}
          amount={formatStoredTime(createdAt, lang)}
        />
      ))}
      {shown.length < rows.length ? (
        <TextLink
          title={`+${rows.length - shown.length}`}
          onPress={() => setOpen(true)}
          style={styles.more}
        />
      ) : null}
    </Panel>
  );
}

const styles = StyleSheet.create({
  heading: { flexDirection: "row", alignItems: "center", gap: 10, paddingHorizontal: 4 },
  headingText: { flex: 1, lineHeight: 24 },
  empty: { alignItems: "center", paddingVertical: 32 },
  emptyText: { textAlign: "center", lineHeight: 22 },
  note: { marginTop: -6, lineHeight: 19 },
  more: { alignItems: "flex-start", marginVertical: -10 },
});
