import { useCallback, useState } from "react";
import type { MemberEntry } from "../../shop/members/memberList";
import { useBusy } from "../../ui/useBusy";
import { useStateFor } from "../../ui/useStateFor";
import { EMPTY_MEMBER_DRAFT, NewMemberForm } from "./NewMemberForm";
import { QuickTopUp } from "./QuickTopUp";

type MemberSheetProps = {
  member: MemberEntry | undefined;
  onFullForm: (member: MemberEntry) => void;
  onPaidIn: (sum: number) => void;
  onSaved: (member: MemberEntry) => void;
};

/**
 * Returns the sheet for adding a member, or for topping up the chosen member's deposit. If the
 * sheet is closed by a tap beside it, the typed text is kept.
 */
export function useMemberSheet({ member, onFullForm, onPaidIn, onSaved }: MemberSheetProps) {
  const [sheetKind, setSheetKind] = useState<"new" | "topUp" | null>(null);
  const [draft, setDraft] = useState(EMPTY_MEMBER_DRAFT);
  const [refusal, setRefusal] = useState("");
  const [typed, setTyped] = useStateFor(member?.id, "");
  const [busy, run] = useBusy();
  // The sheet stays open while something is being saved, because it shows the result.
  const close = useCallback(() => {
    if (!busy) setSheetKind(null);
  }, [busy]);

  const newMember = () => (
    <NewMemberForm
      draft={draft}
      refusal={refusal}
      onRefusal={setRefusal}
      busy={busy}
      run={run}
      onDraft={setDraft}
      onClose={close}
      onSaved={(saved) => {
        setDraft(EMPTY_MEMBER_DRAFT);
        setSheetKind(null);
        onSaved(saved);
      }}
    />
  );
  const quickTopUp = (chosen: MemberEntry) => (
    <QuickTopUp
      member={chosen}
      typed={typed}
      busy={busy}
      run={run}
      onType={setTyped}
      onClose={close}
      onFullForm={() => {
        setSheetKind(null);
        onFullForm(chosen);
      }}
      onPaidIn={(sum) => {
        setSheetKind(null);
        onPaidIn(sum);
      }}
    />
  );
  return {
    busy,
    close,
    /** Whether the open sheet has a typed amount. It is lost if another member is chosen. */
    hasTypedAmount: sheetKind === "topUp" && typed !== "",
    open: (next: "new" | "topUp") => {
      if (busy) return;
      setRefusal("");
      setSheetKind(next);
    },
    sheet: sheetKind === "new" ? newMember() : sheetKind && member ? quickTopUp(member) : null,
  };
}
