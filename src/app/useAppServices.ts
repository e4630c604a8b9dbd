import { useCallback, useEffect, useState } from "react";
import { restoreBranchSettings } from "../backend/merchant/currencyAndZone";
import { restoreMerchantSettings } from "../backend/merchant/syncMerchant";
import { registerPushToken } from "../backend/notifications/pushRegistration";
import { queueStoredEntries } from "../backend/outbox/outbox";
import { startRealtime, stopRealtime } from "../backend/realtime/channels";
import { onWsMessage } from "../backend/realtime/messages";
import {
  initDb,
  isDamageError,
  onDatabaseDamaged,
  onLongIndexing,
  startNewDatabaseFile,
} from "../base/db/database";
import { logAndReturn, logIfItFails } from "../base/failures";
import { onNewDay } from "../base/time/newDay";
import { listenToChoiceKeys } from "../platform/choiceKeys";
import { isOpenInOtherTab, reloadPageIfOpeningFailed } from "../platform/database";
import { keepFocusInSight } from "../platform/focusInSight";
import { getTerminal, loadBinding } from "../session/binding";
import { getRefreshToken, getSession } from "../session/session";
import { finishInterruptedBookings } from "../shop/bookings/bookings";
import { reserveTodaysTables } from "../shop/bookings/keptTables";
import { saveUnsavedOrder } from "../shop/orders/unsavedOrder";
import { deleteLeftoverPhotos } from "../shop/photos/photoFiles";
import { drainPrintQueue } from "../shop/printing/sendPrints";
import { releaseVouchersOfLostOrders } from "../shop/vouchers/voucherOperations";
import { deleteFormerStaff } from "../staff/signIn/formerStaff";
import { pullMaster } from "../sync/pull/pullMaster";
import { restoreAutoSyncPrefs } from "../sync/push/autoPush";
import { flushPendingRevokes } from "../sync/push/unreportedSignOuts";
import { seedIfEmpty } from "../sync/seed/seedIfEmpty";
import type { DatabaseProblem } from "./DatabaseProblemScreen";
import { pullMasterDataDaily, readMerchantSettingsDaily } from "./dailySettings";
import { handleLiveMessage } from "./notices";
import { startTableRefresh } from "./tableRefresh";
import { startTakeoverWatch } from "./takeover";
import type { StartState } from "./useStoredState";
import "./wiring";

type DatabaseState = {
  /** Why the database can't be used now; null if it can, or if no problem is known yet. */
  problem: DatabaseProblem | null;
  /** Tries again to open the database. In a browser, this may reload the page. */
  openAgain: () => void;
  /** Starts with an empty database. The damaged file is kept. */
  beginAnew: () => void;
};

/**
 * Starts the app's background tasks, such as opening the database and, while a user is signed in,
 * receiving live messages. Returns whether the database can be used, and what the user can do if
 * not.
 */
export function useAppServices({
  ready,
  loggedIn,
  bound,
}: Omit<StartState, "restored">): DatabaseState {
  const [problem, setProblem] = useState<DatabaseProblem | null>(null);

  const openAndFinishStart = useCallback(async (openFile: () => Promise<void>) => {
    try {
      await openFile();
    } catch (error) {
      const isElsewhere = isOpenInOtherTab(error);
      setProblem(isElsewhere ? "elsewhere" : isDamageError(error) ? "damaged" : "closed");
      return;
    }
    setProblem(null);
    await finishStart();
  }, []);

  const openAgain = useCallback(
    () => void openAndFinishStart(() => reloadPageIfOpeningFailed().then(initDb)),
    [openAndFinishStart],
  );
  const beginAnew = useCallback(async () => {
    await openAndFinishStart(startNewDatabaseFile);
    pullMaster().catch(() => null);
  }, [openAndFinishStart]);

  useEffect(() => onWsMessage(handleLiveMessage), []);
  useEffect(listenToChoiceKeys, []);
  useEffect(keepFocusInSight, []);
  useEffect(
    () => onNewDay(() => reserveTodaysTables().catch(logAndReturn("reserve today's tables"))),
    [],
  );

  useEffect(() => {
    const stops = [
      onLongIndexing(() => setProblem("indexing")),
      onDatabaseDamaged(() => setProblem("damaged")),
    ];
    // Not `openAgain`: in a browser that reloads the page, so a start that always fails would
    // reload it for ever.
    void openAndFinishStart(initDb);
    return () => {
      for (const stop of stops) stop();
    };
  }, [openAndFinishStart]);

  useEffect(() => {
    if (!ready) return;
    flushPendingRevokes().catch(logAndReturn("report earlier sign-outs"));
    restoreAutoSyncPrefs().catch(logAndReturn("begin the automatic push"));
    // Waits until the stored tokens have been read. The requests then also show whether the backend
    // still accepts the session. If not, the session ends now, and not in the middle of an order.
    void getRefreshToken().then(readMerchantSettingsDaily);
  }, [ready]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new binding means other channels
  useEffect(() => {
    // A stored session may be read before the address of its server.
    if (!ready) return;
    if (!loggedIn) {
      stopRealtime();
      return;
    }
    startRealtime();
    const session = getSession();
    if (session) void registerPushToken(session.username ?? "", getTerminal().terminalCode);
    const stopTables = startTableRefresh();
    const stopWatch = startTakeoverWatch();
    return () => {
      stopTables();
      void logIfItFails("stop watching the terminal", stopWatch);
    };
  }, [ready, loggedIn, bound]);

  return { problem, openAgain, beginAnew };
}

/**
 * Restores the settings, finishes what the last run of the app has left undone, and writes the
 * built-in data. Never rejects.
 */
async function finishStart(): Promise<void> {
  await restoreBranchSettings().catch(logAndReturn("read the branch's settings"));
  void restoreMerchantSettings();
  // Changes that the last run has stored, but not queued for the backend.
  queueStoredEntries().catch(logAndReturn("queue the entries of the last run"));
  // Deletes the staff of the former branch, if the last run ended before it had done so. Otherwise
  // the next sign-in would have to wait for this.
  await deleteFormerStaff().catch(logAndReturn("delete the staff of a former branch"));
  // Prints what the last run couldn't print. The binding says which printer stations this device
  // may use.
  void loadBinding().then(drainPrintQueue);
  loadBinding()
    .then(() => finishInterruptedBookings(getTerminal().branchId))
    .catch(logAndReturn("finish the bookings of the last run"));
  loadBinding()
    .then(saveUnsavedOrder)
    .then(releaseVouchersOfLostOrders)
    .catch(logAndReturn("save the order of the last run"));
  try {
    await seedIfEmpty();
  } catch (error) {
    console.warn("[seed] seedIfEmpty failed", error);
  }
  // The last run may have ended before it had pulled all lists.
  if ((await getRefreshToken()) !== "") void pullMasterDataDaily();
  // Nobody waits for this, and there may be thousands of files.
  void deleteLeftoverPhotos();
}
