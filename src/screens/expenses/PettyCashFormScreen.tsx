/*
 * Holds the petty cash form and, after a save, shows PettyCashSaved in its place on the same
 * route. The amount is typed without a sign; the chosen direction supplies it when the entry is
 * stored. Saving first stores the entry and shows the result page, then told delivers the outcome
 * of sending the photo and updates that page. latestId ties such a late outcome to the entry on
 * display, and recordAgain resets both for the next one.
 */
import { useEffect, useRef, useState } from "react";
import { Keyboard, StyleSheet } from "react-native";
import { readTypedAmount } from "../../base/money/typedAmount";
import { fmtMomentInTz } from "../../base/time/format";
import { getSession } from "../../session/session";
import { loadPettyCashAccounts } from "../../shop/expenses/accounts";
import type { CashDirection } from "../../shop/expenses/expenseEntries";
import { retryPendingExpensePhotos } from "../../shop/expenses/retryPendingPhotos";
import { saveExpenseEntry } from "../../shop/expenses/saveExpenseEntry";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Foot } from "../../ui/Foot";
import { AppInput } from "../../ui/Input";
import { MoneyInput } from "../../ui/MoneyInput";
import { NoticeBand } from "../../ui/NoticeBand";
import { Panel } from "../../ui/Panel";
import { Screen } from "../../ui/Screen";
import { ScreenWithSideColumn } from "../../ui/ScreenWithSideColumn";
import { ScrollView } from "../../ui/scrolling";
import { colors, rp, useHasSideColumn } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { goBack } from "../navigation";
import { AccountChoice, useExpenseAccounts } from "./AccountChoice";
import { DirectionChoice } from "./DirectionChoice";
import { PettyCashSaved, type SavedPettyCash } from "./PettyCashSaved";
import { SlipPanel } from "./SlipPanel";
import { signedAmount } from "./signedAmount";
import { useSlipPhoto } from "./useSlipPhoto";

/** Records petty cash that is taken out of the drawer or put into it. */
export function PettyCashFormScreen() {
  const { t, lang } = useLang();
  const hasSideColumn = useHasSideColumn();
  const accounts = useExpenseAccounts(loadPettyCashAccounts);
  const slip = useSlipPhoto();
  const [arus, setArus] = useState<CashDirection>("Keluar");
  const [typed, setTyped] = useState("");
  const [description, setDescription] = useState("");
  const [note, setNote] = useState("");
  const [error, setError] = useState("");
  // Null shows the form; a value shows the result page instead.
  const [saved, setSaved] = useState<SavedPettyCash | null>(null);
  const [busy, run] = useBusy();
  // Id of the entry on the result page, or "" while the form is shown. It is a ref because the
  // told callback must read the value of that later moment, not the one from the render that
  // started the save.
  const latestId = useRef("");

  // Tries to send photos left over from earlier entries, once when the form mounts. The outcome
  // isn't used here.
  useEffect(() => {
    void retryPendingExpensePhotos();
  }, []);

  // Stays positive for both directions. With 50000 typed, "Keluar" stores -50000 and "Masuk"
  // stores 50000, while the result page gets 50000 together with arus.
  const jumlah = readTypedAmount(typed);
  const isComplete = description.trim().length >= 3 && jumlah > 0;
  // A failed save returns before setSaved, so the form keeps its input and shows the error above
  // the foot.
  const save = async () => {
    setError("");
    const { photo } = slip;
    // Description and note are trimmed and stored as one text: "Ice" with "2 bags" becomes "Ice |
    // 2 bags". An empty note is filtered out, which leaves "Ice" without a separator.
    const entry = await saveExpenseEntry({
      kind: "PETTY_CASH",
      amount: arus === "Masuk" ? jumlah : -jumlah,
      account: accounts.chosen,
      note: [description.trim(), note.trim()].filter(Boolean).join(" | "),
      photo,
    }).catch(() => null);
    if (!entry) return setError(t("shift_db_error"));
    Keyboard.dismiss();
    latestId.current = entry.id;
    // Builds the entry for display from the form's values instead of loading it. keterangan is the
    // description alone, without the note; kasir is the name from the session, not an id, or ""
    // without a session. latestId has to be set before told is handled below, or the outcome would
    // be dropped.
    setSaved({
      id: entry.id,
      tanggal: fmtMomentInTz(new Date(), lang),
      keterangan: description,
      coa: accounts.chosen,
      arus,
      jumlah,
      photo: entry.photo || null,
      kasir: getSession()?.name ?? "",
      disetujui: false,
    });
    void entry.told.then(({ isPhotoWaiting, photo: sent }) => {
      // After recordAgain the ref is "" or holds a newer id. Without this check, the late outcome
      // of an old entry could put its photo on the page of the next one.
      if (latestId.current !== entry.id) return;
      setSaved((shown) => shown && { ...shown, photo: sent || null, isPhotoWaiting });
    });
  };
  // Clears the amount, the texts and the slip. The direction and the account aren't reset here, so
  // they carry over to the next entry.
  const recordAgain = () => {
    latestId.current = "";
    setSaved(null);
    setTyped("");
    setDescription("");
    setNote("");
    slip.clear();
  };

  const header = { title: t("petty.formTitle"), onBack: goBack };
  // This early return must stay below all hooks of the component, since React needs the same hooks
  // in the same order on every render.
  if (saved) {
    return (
      <Screen {...header}>
        <PettyCashSaved saved={saved} onAgain={recordAgain} />
      </Screen>
    );
  }

  // Shared by the direction, account and slip panels: full cards with a side column, small and
  // flat without one.
  const panelProps = { isSmall: !hasSideColumn, style: hasSideColumn ? null : styles.flat };
  const direction = (
    <Panel {...panelProps} title={t("petty.flow")}>
      <DirectionChoice chosen={arus} onChoose={setArus} />
    </Panel>
  );
  const account = (
    <Panel {...panelProps} title={t("petty.account")}>
      <AccountChoice accounts={accounts} />
    </Panel>
  );
  // Goes into the side column if there is one, otherwise between direction and account in the
  // scrolling form. It is flat in both places, so it doesn't use panelProps.
  const words = (
    <Panel isSmall={!hasSideColumn} style={styles.flat} title={t("petty.nominalDesc")}>
      <MoneyInput label={t("petty.amount")} typed={typed} onType={setTyped} />
      <AppInput
        label={t("petty.desc")}
        placeholder={t("petty.descPh")}
        value={description}
        onChangeText={setDescription}
        boxStyle={styles.field}
      />
      <AppInput
        multiline
        label={t("petty.note")}
        placeholder={t("petty.notePh")}
        value={note}
        onChangeText={setNote}
        boxStyle={styles.note}
        style={styles.noteText}
      />
    </Panel>
  );
  // With a side column the foot also gets the direction and the signed amount. Without one, the
  // spread value is false, which adds no props. The hint stays until the description has 3
  // characters after trimming and the amount is above 0.
  const foot = (
    <>
      {error ? <NoticeBand isFlat tone="red" text={error} /> : null}
      <Foot
        {...(hasSideColumn && {
          label: t(arus === "Masuk" ? "petty.in" : "petty.out"),
          amount: signedAmount({ arus, jumlah }),
        })}
      >
        {isComplete ? null : (
          <AppText color={colors.white} style={styles.hint}>
            {t("petty.fillHint")}
          </AppText>
        )}
        <AppButton
          size="xl"
          isOnNavy
          disabled={!isComplete || busy}
          title={`${t("petty.save")} - ${rp(jumlah)}`}
          onPress={() => void run(save)}
        />
      </Foot>
    </>
  );
  return (
    <Screen {...header}>
      <ScreenWithSideColumn paper={words} foot={foot}>
        <ScrollView
          style={hasSideColumn ? null : styles.white}
          contentContainerStyle={hasSideColumn ? styles.wideContent : styles.content}
        >
          {direction}
          {hasSideColumn ? null : words}
          {account}
          <SlipPanel {...panelProps} slip={slip} />
        </ScrollView>
      </ScreenWithSideColumn>
    </Screen>
  );
}

const styles = StyleSheet.create({
  white: { backgroundColor: colors.card },
  content: { gap: 18, padding: 12 },
  wideContent: { gap: 16, padding: 16 },
  // On phones, the parts of the form have no cards of their own.
  flat: { padding: 0, borderWidth: 0 },
  field: { height: 48, paddingHorizontal: 14 },
  note: { height: 72, paddingHorizontal: 14 },
  noteText: { paddingVertical: 12, textAlignVertical: "top" },
  hint: { paddingHorizontal: 4, lineHeight: 20 },
});
