import type { ReactNode } from "react";
import { AppAlertHost } from "../ui/AppAlertHost";
import { GuardedStacks } from "./navigation/GuardedStacks";
import { OpenElsewhere } from "./OpenElsewhere";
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
  const openDatabaseAgain = useBackground(state);
  if (!isOpen) return loader;
  return (
    <>
      {openDatabaseAgain ? (
        <OpenElsewhere onRetry={openDatabaseAgain} />
      ) : (
        <GuardedStacks loggedIn={state.loggedIn} bound={state.bound} />
      )}
      <AppAlertHost />
    </>
  );
}
