/*
 * Shows the expense list with the month's total and holds the form for a new expense on the same
 * screen. useFreshData supplies the entries, and readAgain loads them anew after a save, an
 * approval or a late photo upload. The typed draft lives here rather than in the form, so it
 * outlasts closing the form. Saving has two stages: the entry is stored first, and the result of
 * sending it, told, arrives later and decides whether the waiting photo notice shows.
 */
import { useFocusEffect } from "@react-navigation/native";
import { useCallback, useEffect, useMemo, useState } from "react";
import { Keyboard, StyleSheet, View } from "react-native";
import { readTypedAmount } from "../../base/money/typedAmount";
import { getBranchId } from "../../session/binding";
import { loadExpenseAccounts } from "../../shop/expenses/accounts";
import { subscribeApprovals } from "../../shop/expenses/approvals";
import { type ExpenseEntry, loadExpenses } from "../../shop/expenses/expenseEntries";
import { retryPendingExpensePhotos } from "../../shop/expenses/retryPendingPhotos";
import { saveExpenseEntry } from "../../shop/expenses/saveExpenseEntry";
import { holdPhoto } from "../../shop/photos/photoFiles";
import { AppButton } from "../../ui/Button";
import { EmptyState } from "../../ui/EmptyState";
import { Foot } from "../../ui/Foot";
import { ImageUp, ReceiptText } from "../../ui/icons";
import { NoticeBand } from "../../ui/NoticeBand";
import { Panel } from "../../ui/Panel";
import { ScreenWithSideColumn } from "../../ui/ScreenWithSideColumn";
import { ScrollView } from "../../ui/scrolling";
import { TextLink } from "../../ui/TextLink";
import { colors, useHasSideColumn } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useFreshData } from "../../ui/useFreshData";
import { useLang } from "../../ui/useLang";
import { whenLoaded } from "../../ui/whenLoaded";
import { ScreenWithDrawerMenu } from "../home/ScreenWithDrawerMenu";
import { useExpenseAccounts } from "./AccountChoice";
import { ApprovalSheet } from "./ApprovalSheet";
import { EntryList } from "./EntryList";
import { EMPTY_EXPENSE, type ExpenseDraft, ExpenseForm } from "./ExpenseForm";
import { ExpenseRow } from "./ExpenseRow";
import { ListTotal } from "./ListTotal";

/** Lists the expenses that were entered on this device for this branch. New ones are added here. */
export function ExpenseScreen() {
  const { t } = useLang();
  const hasSideColumn = useHasSideColumn();
  const { data: entries, hasFailed, readAgain } = useFreshData(loadExpenses);
  const accounts = useExpenseAccounts(loadExpenseAccounts);
  const [draft, setDraft] = useState(EMPTY_EXPENSE);
  const [isAdding, setIsAdding] = useState(false);
  const [error, setError] = useState("");
  const [isPhotoWaiting, setIsPhotoWaiting] = useState(false);
  // Id of the entry whose ApprovalSheet is open, or "" for none. It is set when Approve is
  // pressed, before any approval has happened.
  const [approvedId, setApprovedId] = useState("");
  const [busy, run] = useBusy();

  // The value holdPhoto returns serves as the effect's cleanup, so React runs it when the draft
  // gets another photo, when the draft is emptied after a save, and when the screen unmounts.
  useEffect(() => holdPhoto(draft.photo), [draft.photo]);
  useEffect(() => subscribeApprovals(readAgain), [readAgain]);
  // Retries unsent photos each time the screen gains focus. useCallback is needed here: a new
  // function on every render would make useFocusEffect start the retry again on every render while
  // focused.
  useFocusEffect(
    useCallback(
      () =>
        whenLoaded(retryPendingExpensePhotos(), (uploadedCount) => {
          // With nothing uploaded, the notice stays as it is and the list isn't loaded again.
          if (uploadedCount === 0) return;
          setIsPhotoWaiting(false);
          readAgain();
        }),
      [readAgain],
    ),
  );

  const name = draft.name.trim();
  const amount = readTypedAmount(draft.typed);
  // The name is measured after trimming, so "  ab " counts as 2 characters and keeps the button
  // disabled. Busy blocks a second press while a save is running.
  const canSave = name.length >= 3 && amount > 0 && !busy;
  // Merges into the latest draft rather than the one of this render, so two changes in a row don't
  // undo each other.
  const change = (part: Partial<ExpenseDraft>) => setDraft((before) => ({ ...before, ...part }));
  // Only hides the form. The draft stays, so opening the form again shows what was typed.
  const close = useCallback(() => setIsAdding(false), []);

  // Any early return leaves the draft and the open form untouched, so the user can correct the
  // problem and press save again. The draft is emptied only after the entry has been stored.
  const save = async () => {
    setError("");
    if (getBranchId().trim() === "") return setError(t("terminal_unbound_hint"));
    // An expense is stored as a negative amount: a typed 25000 is saved as -25000.
    const entry = { kind: "EXPENSE" as const, amount: -amount, note: name, photo: draft.photo };
    // A rejected save becomes null, which the next line turns into the database error on screen.
    const saved = await saveExpenseEntry({ ...entry, account: accounts.chosen }).catch(() => null);
    if (!saved) return setError(t("shift_db_error"));
    Keyboard.dismiss();
    setDraft(EMPTY_EXPENSE);
    setIsAdding(false);
    // Removes the notice left by an earlier expense; the result for this one comes through told
    // below.
    setIsPhotoWaiting(false);
    readAgain();
    // Not awaited, so save ends as soon as the entry is stored and the list shows it. The second
    // readAgain picks up what sending has changed.
    void saved.told.then((sendResult) => {
      setIsPhotoWaiting(sendResult.isPhotoWaiting);
      readAgain();
    });
  };

  const sum = useMemo(() => sumCurrentMonth(entries ?? []), [entries]);
  // The amount covers this month, while the note counts all loaded entries. Until entries are
  // loaded, both show zero.
  const summary = (
    <ListTotal
      label={t("expense.totalMonth")}
      amount={sum}
      note={`${entries?.length ?? 0} ${t("expense.recorded")}`}
    />
  );
  // One element with two places: under the summary in the side column, or in place of the list
  // when there is no side column. Both places share the same draft.
  const form = isAdding ? (
    <ExpenseForm draft={draft} onChange={change} accounts={accounts} onClose={close} />
  ) : null;
  const foot = (
    <>
      {isAdding && error ? <NoticeBand isFlat tone="red" text={error} /> : null}
      <Foot>
        {isAdding ? (
          <AppButton
            size="xl"
            isOnNavy
            disabled={!canSave}
            title={t("expense.saveBtn")}
            onPress={() => void run(save)}
          />
        ) : (
          <AppButton size="xl" title={t("common.add")} onPress={() => setIsAdding(true)} />
        )}
      </Foot>
    </>
  );
  const notices = (
    <>
      {isPhotoWaiting ? <NoticeBand icon={ImageUp} text={t("expense.photoUploadFail")} /> : null}
      {hasFailed ? <NoticeBand tone="red" text={t("shift_db_error")} /> : null}
    </>
  );
  // With a side column the summary is in the paper, so the list needs a header only for notices.
  // Leaving it undefined avoids an empty header with its 12 margin.
  const hasNotice = isPhotoWaiting || hasFailed;
  const entryList = (
    <View style={styles.list}>
      <EntryList<ExpenseEntry>
        entries={entries}
        renderEntry={(entry) => <ExpenseRow entry={entry} onApprove={setApprovedId} />}
        header={
          hasSideColumn && !hasNotice ? undefined : (
            <View style={styles.header}>
              {notices}
              {hasSideColumn ? null : <Panel>{summary}</Panel>}
            </View>
          )
        }
        empty={<EmptyState icon={ReceiptText} title={t("expense.empty")} />}
      />
    </View>
  );
  return (
    <ScreenWithDrawerMenu
      title={t("expense.title")}
      right={
        isAdding ? <TextLink title={t("common.add")} color={colors.white} onPress={close} /> : null
      }
    >
      <ScreenWithSideColumn
        paper={
          <>
            {summary}
            {form ? <View style={styles.line} /> : null}
            {form}
          </>
        }
        foot={foot}
      >
        {form && !hasSideColumn ? (
          <ScrollView style={styles.white} contentContainerStyle={styles.form}>
            {form}
          </ScrollView>
        ) : (
          entryList
        )}
      </ScreenWithSideColumn>
      {approvedId ? (
        <ApprovalSheet
          entryId={approvedId}
          accessKey="settings.edit"
          onClose={() => setApprovedId("")}
        />
      ) : null}
    </ScreenWithDrawerMenu>
  );
}

/**
 * Entries outside this month add 0: 20000 and 7000 of this month with 5000 of an earlier one give
 * 27000. This const may stand below the component because it is called during rendering, after the
 * module has been loaded.
 */
const sumCurrentMonth = (entries: readonly ExpenseEntry[]) =>
  entries.reduce((sum, { jumlah, isOfThisMonth }) => sum + (isOfThisMonth ? jumlah : 0), 0);

const styles = StyleSheet.create({
  list: { flex: 1 },
  header: { gap: 12, marginBottom: 12 },
  white: { flex: 1, backgroundColor: colors.card },
  form: { padding: 12 },
  line: { marginHorizontal: -20, borderTopWidth: 1, borderColor: colors.line },
});
