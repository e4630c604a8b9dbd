import { useCallback, useEffect, useRef, useState } from "react";
import { type BranchInfo, fetchMyBranches } from "../../lib/api/terminalApi";

export type Branches = {
  branches: readonly BranchInfo[];
  state: "loading" | "loaded" | "failed";
  reload: () => void;
};

/** The merchant's branches, as the backend lists them when the screen opens. */
export function useBranches(): Branches {
  const [branches, setBranches] = useState<readonly BranchInfo[]>([]);
  const [state, setState] = useState<Branches["state"]>("loading");
  const shown = useRef(true);

  const reload = useCallback(async () => {
    setState("loading");
    const answer = await fetchMyBranches();
    if (!shown.current) return;
    setBranches(answer.ok ? answer.data.branches : []);
    setState(answer.ok ? "loaded" : "failed");
  }, []);

  useEffect(() => {
    shown.current = true;
    void reload();
    return () => {
      shown.current = false;
    };
  }, [reload]);

  return { branches, state, reload };
}
