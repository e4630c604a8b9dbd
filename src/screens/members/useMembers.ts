import { useFocusEffect } from "@react-navigation/native";
import { useCallback, useEffect, useMemo, useRef, useState } from "react";
import { keepPlaces } from "../../base/keepPlaces";
import { withTimeout } from "../../base/withTimeout";
import { createMemberFilter, joinMembers } from "../../shop/members/joinMembers";
import {
  loadMembersFromSqlite,
  loadServerMembers,
  type MemberEntry,
} from "../../shop/members/memberList";
import { mergeServerCustomers } from "../../shop/members/searchMembers";
import { pullMaster } from "../../sync/pull/pullMaster";
import { useFreshData } from "../../ui/useFreshData";

const TYPING_MS = 400;
const NONE: readonly MemberEntry[] = [];

export type Members = {
  /** null until they could be read. */
  all: readonly MemberEntry[] | null;
  shown: readonly MemberEntry[];
  hasFailed: boolean;
  /** The backend is being asked for whom the device doesn't know. */
  isSearching: boolean;
  /** The customers whom searches of this visit have found, by member. */
  known: ReadonlyMap<string, number>;
  readAgain: () => void;
};

/** What the device knows is there at once; what the backend knows joins it. */
export function useMembers(search: string, mayAsk: boolean): Members {
  const before = useRef(NONE);
  const load = useCallback(async () => {
    before.current = keepPlaces(before.current, await loadMembersFromSqlite(), ({ id }) => id);
    return before.current;
  }, []);
  const { data, hasFailed, readAgain } = useFreshData(load);
  // Whoever comes back finds them by name.
  useFocusEffect(
    useCallback(
      () => () => {
        before.current = NONE;
      },
      [],
    ),
  );
  const [found, setFound] = useState<ReadonlyMap<string, MemberEntry>>(new Map());
  const known = useRef(new Map<string, number>());
  const pull = useRef<Promise<unknown>>(Promise.resolve());

  useEffect(() => {
    // What came before a failure is there.
    const pulling = pullMaster(["member"]).then(
      ({ total }) => total > 0,
      () => true,
    );
    pull.current = pulling;
    void Promise.all([pulling, loadServerMembers()]).then(([isChanged, members]) => {
      const shown = new Map(before.current.map((member) => [member.id, member]));
      const isNews = members.some(({ id, poin, tipe }) => {
        const member = shown.get(id);
        return member && (member.poin !== poin || member.tipe !== tipe);
      });
      if (isChanged || isNews) readAgain();
    });
  }, [readAgain]);

  const wanted = mayAsk ? search.trim() : "";
  const [answered, setAnswered] = useState("");
  useEffect(() => {
    if (!wanted) return;
    let isCurrent = true;
    const timer = setTimeout(async () => {
      // Whoever became a member at another till would get a second row.
      await withTimeout(pull.current).catch(() => null);
      if (!isCurrent) return;
      const members = await mergeServerCustomers(wanted, known.current);
      if (!isCurrent) return;
      setFound(
        (earlier) => new Map([...earlier, ...members.map((each) => [each.id, each] as const)]),
      );
      setAnswered(wanted);
      readAgain();
    }, TYPING_MS);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [wanted, readAgain]);

  const all = useMemo(() => data && joinMembers(data, found), [data, found]);
  const filter = useMemo(() => createMemberFilter(all ?? NONE), [all]);
  return {
    all,
    shown: useMemo(() => filter(search), [filter, search]),
    hasFailed,
    isSearching: wanted !== "" && answered !== wanted,
    known: known.current,
    readAgain,
  };
}
