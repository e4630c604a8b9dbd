import { useEffect, useState } from "react";
import { logIfItFails } from "../base/failures";
import { getBinding } from "../session/binding";
import { getSession, subscribeSession } from "../session/session";
import { restoreState } from "./storedState";

export type StartState = {
  /** The stored terminal and server address have been read, but perhaps not the session. */
  restored: boolean;
  /** The first screen can be shown. */
  ready: boolean;
  loggedIn: boolean;
  /** The device is bound to a terminal. */
  bound: boolean;
};

/**
 * Reads the values that the last run has stored. Afterwards follows each sign-in, sign-out and
 * change of the terminal.
 */
export function useStoredState(): StartState {
  const [restored, setRestored] = useState(false);
  const [ready, setReady] = useState(false);
  const [loggedIn, setLoggedIn] = useState(() => getSession() !== null);
  const [bound, setBound] = useState(() => getBinding() !== null);

  useEffect(
    () =>
      subscribeSession(() => {
        setLoggedIn(getSession() !== null);
        logIfItFails("read the stored terminal", () => setBound(getBinding() !== null));
      }),
    [],
  );

  useEffect(() => {
    const markRestored = () => {
      setBound(getBinding() !== null);
      setRestored(true);
    };
    void restoreState(markRestored).then((state) => {
      markRestored();
      setBound(state.bound);
      setReady(true);
    });
  }, []);

  return { restored, ready, loggedIn, bound };
}
