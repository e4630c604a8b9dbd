import { useFocusEffect } from "@react-navigation/native";
import { useCallback, useEffect, useMemo, useRef, useState } from "react";
import { mergeInOldOrder } from "../../base/mergeInOldOrder";
import { withTimeout } from "../../base/withTimeout";
import {
  loadMembersFromSqlite,
  loadServerMembers,
  type MemberEntry,
} from "../../shop/members/memberList";
import { createMemberSearch, mergeMemberLists } from "../../shop/members/mergeMemberLists";
import { mergeServerCustomers } from "../../shop/members/searchMembers";
import { pullMaster } from "../../sync/pull/pullMaster";
import { useFreshData } from "../../ui/useFreshData";

const SEARCH_DELAY_MS = 400;
const NO_MEMBERS: readonly MemberEntry[] = [];

export type Members = {
  /** null until the members have been read. */
  all: readonly MemberEntry[] | null;
  shown: readonly MemberEntry[];
  hasFailed: boolean;
  /** Whether the backend is still being searched for members that aren't stored on this device. */
  isSearching: boolean;
  /**
   * The backend's customer ids that were found by searches since the screen was opened, by member
   * id.
   */
  known: ReadonlyMap<string, number>;
  readAgain: () => void;
};

/**
 * Returns the members that match the search. Those stored on this device are shown immediately, and
 * the backend's are added when they arrive. `canSearchServer`: whether the backend may be searched.
 */
export function useMembers(search: string, canSearchServer: boolean): Members {
  const listedMembers = useRef(NO_MEMBERS);
  const load = useCallback(async () => {
    listedMembers.current = mergeInOldOrder(
      listedMembers.current,
      await loadMembersFromSqlite(),
      ({ id }) => id,
    );
    return listedMembers.current;
  }, []);
  const { data, hasFailed, readAgain } = useFreshData(load);
  // While the screen is open, members keep their places in the list. When the user leaves it, these
  // places are forgotten, so that the list is sorted by name when the screen opens again.
  useFocusEffect(
    useCallback(
      () => () => {
        listedMembers.current = NO_MEMBERS;
      },
      [],
    ),
  );
  const [found, setFound] = useState<ReadonlyMap<string, MemberEntry>>(new Map());
  const customerIds = useRef(new Map<string, number>());
  const pull = useRef<Promise<unknown>>(Promise.resolve());

  useEffect(() => {
    // If the pull fails, a part of the members may have been stored before. So the list is read
    // again.
    const pulling = pullMaster(["member"]).then(
      ({ total }) => total > 0,
      () => true,
    );
    pull.current = pulling;
    void Promise.all([pulling, loadServerMembers()]).then(([isChanged, members]) => {
      const listedById = new Map(listedMembers.current.map((member) => [member.id, member]));
      const hasNewData = members.some(({ id, poin, tipe }) => {
        const member = listedById.get(id);
        return member && (member.poin !== poin || member.tipe !== tipe);
      });
      if (isChanged || hasNewData) readAgain();
    });
  }, [readAgain]);

  const serverSearch = canSearchServer ? search.trim() : "";
  const [answeredSearch, setAnsweredSearch] = useState("");
  useEffect(() => {
    if (!serverSearch) return;
    let isCurrent = true;
    const timer = setTimeout(async () => {
      // Waits for the pull. Otherwise a member who was added at another till could be listed twice.
      await withTimeout(pull.current).catch(() => null);
      if (!isCurrent) return;
      const members = await mergeServerCustomers(serverSearch, customerIds.current);
      if (!isCurrent) return;
      setFound(
        (earlier) => new Map([...earlier, ...members.map((each) => [each.id, each] as const)]),
      );
      setAnsweredSearch(serverSearch);
      readAgain();
    }, SEARCH_DELAY_MS);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [serverSearch, readAgain]);

  const all = useMemo(() => data && mergeMemberLists(data, found), [data, found]);
  const filter = useMemo(() => createMemberSearch(all ?? NO_MEMBERS), [all]);
  return {
    all,
    shown: useMemo(() => filter(search), [filter, search]),
    hasFailed,
    isSearching: serverSearch !== "" && answeredSearch !== serverSearch,
    known: customerIds.current,
    readAgain,
  };
}
