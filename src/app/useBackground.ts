import { useCallback, useEffect, useState } from "react";
import { restoreBranchSettings } from "../backend/merchant/currencyAndZone";
import { restoreMerchantSettings } from "../backend/merchant/syncMerchant";
import { queueOwedSales } from "../backend/outbox/owedSales";
import { initDb } from "../base/db/database";
import { ignoreFailure } from "../base/listeners";
import { isOpenElsewhere } from "../platform/database";
import { getTerminal } from "../session/server";
import { handleNotice } from "./notices";
import { startTakeoverWatch } from "./takeover";
import type { StoredState } from "./useStoredState";
import { rootServices as services } from "./wiring";

/**
 * Starts all that runs for the whole life of the app. Gives a way to try again when another browser
 * tab holds the database: nothing could be kept here.
 */
export function useBackground({
  ready,
  loggedIn,
  bound,
}: Omit<StoredState, "restored">): (() => void) | null {
  const [isTaken, setIsTaken] = useState(false);

  const openDatabase = useCallback(async () => {
    try {
      await prepareData();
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

  useEffect(() => {
    if (!ready) return;
    services.flushPendingRevokes().catch(() => {});
    services.restoreAutoSyncPrefs().catch(() => {});
  }, [ready]);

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

  return isTaken ? openDatabase : null;
}

/** Opens the database and makes sure of its first data. Rejects when the database can't be opened. */
async function prepareData(): Promise<void> {
  await initDb();
  await restoreBranchSettings();
  void restoreMerchantSettings();
  // Sales that an earlier run could not queue any more.
  queueOwedSales().catch(() => {});
  try {
    await services.seedIfEmpty();
  } catch (error) {
    console.warn("[seed] seedIfEmpty failed", error);
  }
}
