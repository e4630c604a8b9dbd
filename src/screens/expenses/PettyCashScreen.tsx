/*
 * Lists petty cash entries with a filter by direction, above a button that opens the form. The
 * loaded entries feed two separate paths: the filtered ones go to the list, and the complete set
 * gives the balance and the count. Pressing a missing approval in a row stores its id here, which
 * opens ApprovalSheet; the subscription to approvals then loads the entries again.
 */
import { useEffect, useMemo, useState } from "react";
import { StyleSheet, View } from "react-native";
import { subscribeApprovals } from "../../shop/expenses/approvals";
import {
  type CashDirection,
  loadPettyCashEntries,
  pettyCashBalance,
} from "../../shop/expenses/expenseEntries";
import { AppButton } from "../../ui/Button";
import { ChoiceChips } from "../../ui/ChoiceChips";
import { EmptyState } from "../../ui/EmptyState";
import { Foot } from "../../ui/Foot";
import { Wallet } from "../../ui/icons";
import { NoticeBand } from "../../ui/NoticeBand";
import { Panel } from "../../ui/Panel";
import { ScreenWithSideColumn } from "../../ui/ScreenWithSideColumn";
import { TextLink } from "../../ui/TextLink";
import { colors, useHasSideColumn } from "../../ui/theme";
import { useFreshData } from "../../ui/useFreshData";
import { useLang } from "../../ui/useLang";
import { ScreenWithDrawerMenu } from "../home/ScreenWithDrawerMenu";
import { openRoute } from "../navigation";
import { ApprovalSheet } from "./ApprovalSheet";
import { EntryList } from "./EntryList";
import { ListTotal } from "./ListTotal";
import { PettyCashRow } from "./PettyCashRow";

/**
 * The keys are the filter values as well as the chips, in this order, and the values are keys for
 * t. "Masuk" and "Keluar" must match the entries' arus exactly, since the filter compares them
 * directly.
 */
const FILTERS = { Semua: "common.all", Masuk: "petty.in", Keluar: "petty.out" } as const;
type Filter = "Semua" | CashDirection;

/** Lists the petty cash that was recorded on this device for this branch, and shows its balance. */
export function PettyCashScreen() {
  const { t } = useLang();
  const hasSideColumn = useHasSideColumn();
  const { data: entries, hasFailed, readAgain } = useFreshData(loadPettyCashEntries);
  const [filter, setFilter] = useState<Filter>("Semua");
  // Id of the entry waiting for approval in the open sheet; "" keeps the sheet closed.
  const [approvedId, setApprovedId] = useState("");
  // The value subscribeApprovals returns becomes the effect's cleanup, run on unmount or when
  // readAgain changes.
  useEffect(() => subscribeApprovals(readAgain), [readAgain]);

  // Stays undefined while there are no loaded entries and is handed to EntryList as null. A filter
  // that matches nothing gives an empty array instead, so the two cases remain distinct.
  const shown = useMemo(
    () => entries?.filter(({ arus }) => filter === "Semua" || arus === filter),
    [entries, filter],
  );
  // Uses the unfiltered entries. With 50000 in and 20000 out, choosing "Keluar" lists one entry,
  // but the balance is still worked out from both and the note still counts 2.
  const balance = useMemo(() => pettyCashBalance(entries ?? []), [entries]);
  const openForm = () => openRoute("PettyCashForm");
  const summary = (
    <ListTotal
      label={t("petty.balance")}
      amount={balance}
      note={`${entries?.length ?? 0} ${t("petty.recorded")}`}
    />
  );
  const foot = (
    <Foot>
      <AppButton size="xl" title={t("petty.recordBtn")} onPress={openForm} />
    </Foot>
  );
  // The header link and the foot button both open the form. Unlike the summary, the chips stay in
  // the list's header in both layouts, so the header is always present.
  return (
    <ScreenWithDrawerMenu
      title={t("petty.title")}
      right={<TextLink title={t("common.add")} color={colors.white} onPress={openForm} />}
    >
      <ScreenWithSideColumn paper={summary} foot={foot}>
        <View style={styles.list}>
          <EntryList
            entries={shown ?? null}
            renderEntry={(entry) => <PettyCashRow entry={entry} onApprove={setApprovedId} />}
            header={
              <View style={styles.header}>
                {hasFailed ? <NoticeBand tone="red" text={t("shift_db_error")} /> : null}
                {hasSideColumn ? null : <Panel>{summary}</Panel>}
                <ChoiceChips
                  choices={Object.keys(FILTERS) as Filter[]}
                  labelOf={(each) => t(FILTERS[each])}
                  chosen={filter}
                  onChoose={setFilter}
                />
              </View>
            }
            empty={
              <EmptyState icon={Wallet} title={t("petty.emptyTitle")} text={t("petty.emptySub")} />
            }
          />
        </View>
      </ScreenWithSideColumn>
      {approvedId ? (
        <ApprovalSheet
          entryId={approvedId}
          accessKey="petty.approve"
          onClose={() => setApprovedId("")}
        />
      ) : null}
    </ScreenWithDrawerMenu>
  );
}

const styles = StyleSheet.create({
  list: { flex: 1 },
  header: { gap: 12, marginBottom: 12 },
});
