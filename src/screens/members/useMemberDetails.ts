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

type Details = {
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
  const [all, setAll] = useState<Readonly<Record<string, Details>>>({});
  const [loadServerHistory] = useState(createServerHistoryLoader);
  const { id = "", nama = "" } = member ?? {};
  const points = useRef(0);
  points.current = member?.poin ?? 0;

  const add = useCallback(
    (memberId: string, toNext: (now: Details) => Details) =>
      setAll((now) => ({
        ...now,
        [memberId]: { ...now[memberId], ...toNext(now[memberId] ?? {}) },
      })),
    [],
  );

  // Answers are stored by member. So an answer that arrives after another member was chosen isn't
  // shown for the wrong one.
  const read = useCallback(() => {
    if (!id) return;
    const keep = (details: Details) => add(id, () => details);
    keep({ inquired: undefined, erp: undefined });
    void inquireMemberDeposit(id, points.current).then((answer) => {
      keep({ inquired: answer?.saldo });
      onBalance();
    });
    void fetchErpDepositBalance(id).then((erp) => {
      keep({ erp });
      onBalance();
    });
    void loadMemberHistoryFromSqlite(id, lang).then(
      (lines) => keep({ lines }),
      () => add(id, ({ lines = [] }) => ({ lines })),
    );
    if (!isOnline) return keep({ serverLines: [] });
    void loadServerHistory(id, nama).then((serverLines) => keep({ serverLines }));
  }, [id, nama, isOnline, lang, add, loadServerHistory, onBalance]);
  useFocusEffect(read);

  const { inquired, erp, lines, serverLines = [] } = all[id] ?? {};
  return {
    serverBalance: inquired ?? erp ?? null,
    history: serverLines.length > 0 ? serverLines : (lines ?? null),
    addLine: useCallback(
      (memberId, line) => add(memberId, ({ lines = [] }) => ({ lines: [line, ...lines] })),
      [add],
    ),
    readAgain: read,
  };
}
