import { useCallback, useEffect, useState } from "react";
import { Keyboard, KeyboardAvoidingView, StyleSheet } from "react-native";
import { noteFailure } from "../../base/failures";
import { fmtDateInTz } from "../../base/time/format";
import type { MemberEntry } from "../../shop/members/memberList";
import { customerIdOf } from "../../shop/members/mergeCustomers";
import type { MemberParams } from "../../shop/orders/params";
import { getMemberLookupEnabled } from "../../shop/posConfig/posSettings";
import { AppButton } from "../../ui/Button";
import { ConnectionBadge } from "../../ui/ConnectionBadge";
import { Foot } from "../../ui/Foot";
import { UserRoundPlus } from "../../ui/icons";
import { joinTexts } from "../../ui/joinTexts";
import { rp, useIsWide } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useConnectivity } from "../../ui/useConnectivity";
import { useLang } from "../../ui/useLang";
import { MainScreen } from "../home/MainScreen";
import { goBack, useRouteParams } from "../navigation";
import { applyMember, isForBill, openTopUpForm } from "./handBack";
import { MemberFoot } from "./MemberFoot";
import { MemberList } from "./MemberList";
import { MemberPanel } from "./MemberPanel";
import { EMPTY_DRAFT, NewMember } from "./NewMember";
import { QuickTopUp } from "./QuickTopUp";
import { useMemberDetails } from "./useMemberDetails";
import { useMembers } from "./useMembers";

const NO_PARAMS: MemberParams = {};

/** Where a member is found, registered, credited, and put on a bill. */
export function MemberScreen() {
  const { t, lang } = useLang();
  const wide = useIsWide();
  const params = useRouteParams<"Member">() ?? NO_PARAMS;
  const connectivity = useConnectivity();
  const isOnline = connectivity.online !== false;
  const mayLookUp = useMemberLookup();
  const [search, setSearch] = useState("");
  const members = useMembers(search, isOnline && mayLookUp);
  const { all, shown, known, readAgain } = members;
  const [chosenId, setChosenId] = useState("");
  const member = all?.find(({ id }) => id === chosenId);
  const details = useMemberDetails(member, isOnline, readAgain);
  const [message, setMessage] = useState<{ text: string; tone: "green" | "red" } | null>(null);
  const [sheet, setSheet] = useState<"new" | "topUp" | null>(null);
  const [draft, setDraft] = useState(EMPTY_DRAFT);
  const [typed, setTyped] = useState("");
  const [busy, run] = useBusy();

  // What is being saved says in its sheet how it ends.
  const closeSheet = useCallback(() => {
    if (!busy) setSheet(null);
  }, [busy]);
  const choose = useCallback(
    (id: string) => {
      if (busy) return;
      Keyboard.dismiss();
      setSheet(null);
      setMessage(null);
      setChosenId(id);
    },
    [busy],
  );

  const { addLine } = details;
  const notePaidIn = useCallback(
    (memberId: string, key: "mem_topup_quick" | "mem_topup_full", nominal: number) => {
      const now = new Date();
      const tanggal = fmtDateInTz(now, lang);
      addLine(memberId, { id: `r-${now.getTime()}`, tanggal, keterangan: t(key), nominal });
    },
    [addLine, lang, t],
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: what the full form brings counts once
  useEffect(() => {
    const { memberId, saldoBaru, topupNominal = saldoBaru } = params;
    if (!memberId || typeof saldoBaru !== "number") return;
    setChosenId(memberId);
    notePaidIn(memberId, "mem_topup_full", Number(topupNominal));
  }, [params]);

  const apply = () => {
    if (!member) return;
    const customerId = customerIdOf(member.id, known);
    if (customerId === null) return setMessage({ text: t("mem_attach_needs_kr"), tone: "red" });
    setMessage(null);
    applyMember(params, member, customerId);
  };
  const showPaidIn = (sum: number) => {
    if (!member) return;
    setSheet(null);
    setMessage({ text: joinTexts([t("top_success"), `+${rp(sum)}`]), tone: "green" });
    notePaidIn(member.id, "mem_topup_quick", sum);
    readAgain();
    details.readAgain();
  };
  const showSaved = ({ id }: MemberEntry) => {
    setDraft(EMPTY_DRAFT);
    setSheet(null);
    setMessage(null);
    setChosenId(id);
    readAgain();
  };
  const add = () => {
    if (!busy) setSheet("new");
  };

  const foot = member ? (
    <MemberFoot
      member={member}
      message={message}
      onTopUp={() => {
        setMessage(null);
        setSheet("topUp");
      }}
      onApply={apply}
      onClear={() => choose("")}
    />
  ) : null;
  const isNobodyFound = all !== null && shown.length === 0 && !members.isSearching;
  const addButton = (
    <AppButton
      size="xl"
      icon={UserRoundPlus}
      // Beside a chosen member it isn't the next step.
      variant={wide && (member || sheet) ? "navy" : "primary"}
      fullWidth={!wide}
      title={t("mem_add_new")}
      onPress={add}
      style={wide && styles.add}
    />
  );
  const quickTopUp =
    sheet === "topUp" && member ? (
      <QuickTopUp
        member={member}
        typed={typed}
        busy={busy}
        run={run}
        onType={setTyped}
        onClose={closeSheet}
        onFullForm={() => {
          setSheet(null);
          openTopUpForm(params, member);
        }}
        onPaidIn={showPaidIn}
      />
    ) : null;
  const newMember =
    sheet === "new" ? (
      <NewMember
        draft={draft}
        busy={busy}
        run={run}
        onDraft={setDraft}
        onClose={closeSheet}
        onSaved={showSaved}
      />
    ) : null;

  return (
    <MainScreen
      title={t("mem_title")}
      sub={all ? `${all.length} ${t("mem_registered")}` : undefined}
      onBack={isForBill(params) ? goBack : undefined}
      right={wide ? <ConnectionBadge connectivity={connectivity} /> : undefined}
    >
      <KeyboardAvoidingView behavior="padding" style={[styles.body, wide && styles.columns]}>
        <MemberList
          members={members}
          search={search}
          onSearch={setSearch}
          chosenId={chosenId}
          onChoose={choose}
          onAdd={add}
          addButton={wide ? addButton : null}
          mayLookUp={mayLookUp}
        />
        {wide ? (
          (newMember ??
          quickTopUp ?? (
            <MemberPanel member={member} details={details} isOnline={isOnline} foot={foot} />
          ))
        ) : (
          <>
            {isNobodyFound ? <Foot>{addButton}</Foot> : foot}
            {newMember ?? quickTopUp}
          </>
        )}
      </KeyboardAvoidingView>
    </MainScreen>
  );
}

/** The merchant may have switched it off. */
function useMemberLookup(): boolean {
  const [isOn, setIsOn] = useState(true);
  useEffect(() => {
    void getMemberLookupEnabled().then(
      setIsOn,
      noteFailure("read whether members can be looked up"),
    );
  }, []);
  return isOn;
}

const styles = StyleSheet.create({
  body: { flex: 1 },
  columns: { flexDirection: "row" },
  add: { paddingHorizontal: 24 },
});
