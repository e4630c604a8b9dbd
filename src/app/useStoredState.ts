import { useEffect, useState } from "react";
import { ignoreFailure } from "../base/failures";
import { getBinding } from "../session/binding";
import { getSession, subscribeSession } from "../session/session";
import { restoreState } from "./storedState";

export type StoredState = {
  /** What is stored has been read; at most a stored session is still waited for. */
  restored: boolean;
  /** The first screen may show. */
  ready: boolean;
  loggedIn: boolean;
  bound: boolean;
};

/** Reads what the last run has left, and follows from there who is signed in. */
export function useStoredState(): StoredState {
  const [restored, setRestored] = useState(false);
  const [ready, setReady] = useState(false);
  const [loggedIn, setLoggedIn] = useState(() => getSession() !== null);
  const [bound, setBound] = useState(() => getBinding() !== null);

  useEffect(
    () =>
      subscribeSession(() => {
        setLoggedIn(getSession() !== null);
        ignoreFailure("look at the terminal", () => setBound(getBinding() !== null));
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
