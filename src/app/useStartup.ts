import { useCallback, useEffect, useState } from "react";
import { getTerminal } from "../config/server";
import { ignoreFailure } from "../lib/listeners";
import { isOpenElsewhere } from "../platform/database";
import { handleNotice } from "./notices";
import { runDataTask, runStateTask } from "./startup";
import { startTakeoverWatch } from "./takeover";
import { rootServices as services } from "./wiring";

export type Startup = {
  /** The first screen may show. The database may still be opening. */
  ready: boolean;
  loggedIn: boolean;
  bound: boolean;
  /** Set when another browser tab holds the database: nothing could be kept here. */
  openDatabaseAgain: (() => void) | null;
};

/** Starts all that runs for the whole life of the app, and follows who is signed in. */
export function useStartup(): Startup {
  const [ready, setReady] = useState(false);
  const [loggedIn, setLoggedIn] = useState(() => services.getSession() !== null);
  const [bound, setBound] = useState(() => services.getBinding() !== null);
  const [isTaken, setIsTaken] = useState(false);

  useEffect(
    () =>
      services.subscribeSession(() => {
        setLoggedIn(services.getSession() !== null);
        ignoreFailure(() => setBound(services.getBinding() !== null));
      }),
    [],
  );

  useEffect(() => {
    let mounted = true;
    void runStateTask(services, () => mounted).then((state) => {
      if (!state) return;
      setBound(state.bound);
      setReady(true);
    });
    return () => {
      mounted = false;
    };
  }, []);

  const openDatabase = useCallback(async () => {
    try {
      await runDataTask(services);
      setIsTaken(false);
    } catch (error) {
      // Whoever needs the database next tries to open it again.
      setIsTaken(isOpenElsewhere(error));
    }
  }, []);

  useEffect(() => {
    void openDatabase();
    return services.onWsMessage((message) => handleNotice(services, message));
  }, [openDatabase]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new binding means other channels
  useEffect(() => {
    // A stored session can be there before the address of the server that it belongs to.
    if (!ready) return;
    if (!loggedIn) {
      services.stopRealtime();
      return;
    }
    services.startRealtime();
    const session = services.getSession();
    if (session) {
      void services.registerPushToken(session.username ?? "", getTerminal().terminalCode);
    }
    const stopWatch = startTakeoverWatch(services);
    return () => ignoreFailure(stopWatch);
  }, [ready, loggedIn, bound]);

  return { ready, loggedIn, bound, openDatabaseAgain: isTaken ? openDatabase : null };
}
