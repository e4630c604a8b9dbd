import { useFocusEffect } from "@react-navigation/native";
import { useCallback, useRef, useState } from "react";
import { fetchErpDepositBalance, inquireMemberDeposit } from "../../shop/members/depositBalance";
import {
  createServerHistoryLoader,
  loadMemberHistoryFromSqlite,
  type MemberHistoryLine,
} from "../../shop/members/memberHistory";
import type { MemberEntry } from "../../shop/members/memberList";
import { useLang } from "../../ui/useLang";

type LoadedDetails = {
  inquired?: number;
  erp?: number | null;
  lines?: readonly MemberHistoryLine[];
  serverLines?: readonly MemberHistoryLine[];
};

export type MemberDetails = {
  /** null if the backend hasn't returned a balance. */
  serverBalance: number | null;
  /** null until the history has been read. */
  history: readonly MemberHistoryLine[] | null;
  addLine: (memberId: string, line: MemberHistoryLine) => void;
  readAgain: () => void;
};

/**
 * Returns the chosen member's balance and history. They are read when a member is chosen, and each
 * time the screen gets the focus. `onBalance`: called after each request for the balance, because
 * the answer may have changed the member's data on this device.
 */
export function useMemberDetails(
  member: MemberEntry | undefined,
  isOnline: boolean,
  onBalance: () => void,
): MemberDetails {
  const { lang } = useLang();
  const [all, setAll] = useState<Readonly<Record<string, LoadedDetails>>>({});
  const [loadServerHistory] = useState(createServerHistoryLoader);
  const { id = "", nama = "" } = member ?? {};
  const points = useRef(0);
  points.current = member?.poin ?? 0;

  const updateDetails = useCallback(
    (memberId: string, change: (current: LoadedDetails) => LoadedDetails) =>
      setAll((current) => ({
        ...current,
        [memberId]: { ...current[memberId], ...change(current[memberId] ?? {}) },
      })),
    [],
  );

  // Answers are stored by member. So an answer that arrives after another member was chosen isn't
  // shown for the wrong one.
  const read = useCallback(() => {
    if (!id) return;
    const storeDetails = (details: LoadedDetails) => updateDetails(id, () => details);
    storeDetails({ inquired: undefined, erp: undefined });
    void inquireMemberDeposit(id, points.current).then((answer) => {
      storeDetails({ inquired: answer?.saldo });
      onBalance();
    });
    void fetchErpDepositBalance(id).then((erp) => {
      storeDetails({ erp });
      onBalance();
    });
    void loadMemberHistoryFromSqlite(id, lang).then(
      (lines) => storeDetails({ lines }),
      () => updateDetails(id, ({ lines = [] }) => ({ lines })),
    );
    if (!isOnline) return storeDetails({ serverLines: [] });
    void loadServerHistory(id, nama).then((serverLines) => storeDetails({ serverLines }));
  }, [id, nama, isOnline, lang, updateDetails, loadServerHistory, onBalance]);
  useFocusEffect(read);

  const { inquired, erp, lines, serverLines = [] } = all[id] ?? {};
  return {
    serverBalance: inquired ?? erp ?? null,
    history: serverLines.length > 0 ? serverLines : (lines ?? null),
    addLine: useCallback(
      (memberId, line) =>
        updateDetails(memberId, ({ lines = [] }) => ({ lines: [line, ...lines] })),
      [updateDetails],
    ),
    readAgain: read,
  };
}
