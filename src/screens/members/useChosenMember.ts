import { useCallback, useEffect, useState } from "react";
import { fmtDateInTz } from "../../base/time/format";
import { customerIdOf } from "../../shop/members/matchCustomersToMembers";
import type { MemberParams } from "../../shop/orders/params";
import { joinTexts } from "../../ui/joinTexts";
import { rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { applyMember } from "./memberRoutes";
import { useMemberDetails } from "./useMemberDetails";
import type { Members } from "./useMembers";

/** The member chosen in the list, with their details and the result of the last action. */
export function useChosenMember(params: MemberParams, members: Members, isOnline: boolean) {
  const { t, lang } = useLang();
  const { all, known, readAgain } = members;
  const [chosenId, setChosenId] = useState("");
  const member = all?.find(({ id }) => id === chosenId);
  const details = useMemberDetails(member, isOnline, readAgain);
  const [message, setMessage] = useState<{ text: string; tone: "green" | "red" } | null>(null);

  const { addLine } = details;
  const addPaidIn = useCallback(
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
    addPaidIn(memberId, "mem_topup_full", Number(topupNominal));
  }, [params]);

  return {
    chosenId,
    member,
    details,
    message,
    forgetMessage: () => setMessage(null),
    choose: useCallback((id: string) => {
      setMessage(null);
      setChosenId(id);
    }, []),
    /**
     * Puts the member on the bill. If the backend doesn't have the member yet, only shows a
     * message.
     */
    apply: () => {
      if (!member) return;
      const customerId = customerIdOf(member.id, known);
      if (customerId === null) return setMessage({ text: t("mem_attach_needs_kr"), tone: "red" });
      setMessage(null);
      applyMember(params, member, customerId);
    },
    /** Shows that `sum` was paid in, and adds it to the member's history. */
    showPaidIn: (sum: number) => {
      if (!member) return;
      setMessage({ text: joinTexts([t("top_success"), `+${rp(sum)}`]), tone: "green" });
      addPaidIn(member.id, "mem_topup_quick", sum);
      readAgain();
      details.readAgain();
    },
  };
}
