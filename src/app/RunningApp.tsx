import type { ReactNode } from "react";
import { AppAlertHost } from "../ui/AppAlertHost";
import { DatabaseTrouble } from "./DatabaseTrouble";
import { GuardedStacks } from "./navigation/GuardedStacks";
import { useBackground } from "./useBackground";
import type { StoredState } from "./useStoredState";

/** Everything that the app does and shows once its stored state is there. */
export function RunningApp({
  state,
  isOpen,
  loader,
}: {
  state: StoredState;
  /** Until then it works behind the loader. */
  isOpen: boolean;
  loader: ReactNode;
}) {
  const { problem, openAgain, beginAnew } = useBackground(state);
  if (!isOpen) return loader;
  return (
    <>
      {problem ? (
        <DatabaseTrouble problem={problem} onRetry={openAgain} onBeginAnew={beginAnew} />
      ) : (
        <GuardedStacks loggedIn={state.loggedIn} bound={state.bound} />
      )}
      <AppAlertHost />
    </>
  );
}
