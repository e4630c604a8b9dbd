/**
 * Connects modules that must not import each other. Each line registers a function of one module
 * with another, which calls it when something happens.
 */

import { onUserRequestDone, setUnauthorizedHandler } from "../backend/api/apiFetch";
import { loadNotifPrefs } from "../backend/notifications/preferences";
import { notifyPushSyncSuccess } from "../backend/notifications/pushRegistration";
import { markUnsentItems } from "../backend/outbox/outbox";
import { startRealtime, stopRealtime } from "../backend/realtime/channels";
import { onWsMessage } from "../backend/realtime/messages";
import { runOnReconnect } from "../backend/realtime/runReconnectTasks";
import { logFailure } from "../base/appLog";
import { logAndReturn, setFailureLog } from "../base/failures";
import { appState } from "../platform/appState";
import { openRoute } from "../screens/navigation";
import { onTerminalChanged } from "../session/binding";
import { onSessionEnd } from "../session/listeners";
import { onServerChosen } from "../session/server";
import { isLoggedIn, subscribeSession } from "../session/session";
import { onStaffRemovalNeeded } from "../session/staffRemoval";
import { reserveForNextGuests } from "../shop/bookings/keptTables";
import {
  closeUnwatchedDisplay,
  onDisplayHeartbeat,
  refreshDisplayTransport,
} from "../shop/displays/displayBus";
import { receiveTicket } from "../shop/kitchen/incomingTickets";
import { reviewQueuedTicket } from "../shop/kitchen/reviewQueuedTicket";
import {
  notifyOfMissedOrders,
  notifyOfNewOrder,
  readNewOrderNumber,
} from "../shop/onlineOrders/orderNews";
import { setOrdersUnseen } from "../shop/onlineOrders/unseenOrders";
import { resendShownBill } from "../shop/orders/publishedBill";
import { clearPosPinCache, refreshPinRules } from "../shop/payment/posPin";
import { setWsForeground } from "../shop/printing/nativePrinter";
import { setPrinterScreenOpener } from "../shop/printing/printDocument";
import { drainPrintQueue, setQueuedTicketReview } from "../shop/printing/sendPrints";
import { flushPendingCashCloses } from "../shop/shifts/flushCashCloses";
import { setPushForShifts } from "../shop/shifts/sendShiftChanges";
import { setGuestsLeftHandler } from "../shop/tables/tableTimers";
import { onSignedIn } from "../staff/signIn/completeSignIn";
import { deleteFormerStaff } from "../staff/signIn/formerStaff";
import { pullMaster } from "../sync/pull/pullMaster";
import { refreshTables } from "../sync/pull/refreshTables";
import { pushAfterOutage, pushIfAllowed, restoreAutoSyncPrefs } from "../sync/push/autoPush";
import { onPushed, onPushProgress } from "../sync/push/push";
import { flushPendingRevokes } from "../sync/push/unreportedSignOuts";
import { removeDemoDataOnceConnected } from "../sync/seed/demoData";
import { closeDemoShift } from "../sync/seed/demoShift";
import {
  clearFailedReads,
  pullMasterDataDaily,
  readMerchantSettings,
  readMerchantSettingsDaily,
  retryFailedReads,
} from "./dailySettings";
import { endRefusedSession, hasLiveMessageHandler } from "./notices";

setFailureLog(logFailure);
setUnauthorizedHandler(endRefusedSession);
onSessionEnd(stopRealtime);
onSessionEnd(closeUnwatchedDisplay);
runOnReconnect(async () => {
  // Pushes first: the backend's stock doesn't include the sales of the outage yet.
  await pushAfterOutage().catch(logAndReturn("push after an outage"));
  await pullMaster();
});
runOnReconnect(async () => {
  // Not awaited: while these tasks run, a new reconnect doesn't start them again, and a printer may
  // not answer for a long time.
  void drainPrintQueue();
});
runOnReconnect(notifyOfMissedOrders);
// Asks the backend now whether payments need a PIN, so that the next payment doesn't wait for the
// answer.
runOnReconnect(refreshPinRules);
// Receives tickets even while the kitchen screen is closed, because a bar may cook and sell on one
// device. The stored setting for printing tickets is read first.
onWsMessage((message) => void loadNotifPrefs().then(() => receiveTicket(message)));
onWsMessage((message) => {
  if (!hasLiveMessageHandler(message)) notifyOfNewOrder(message);
});
onWsMessage((message) => {
  if (readNewOrderNumber(message) !== null) setOrdersUnseen(true);
});
onPushed(notifyPushSyncSuccess);
// A cash count is sent only after the sales that it includes.
onPushProgress(() => void flushPendingCashCloses().catch(logAndReturn("send a drawer's count")));
// Sends and fetches table changes that failed during an outage of a few seconds. Such an outage is
// too short to break a live channel, so the tasks of `runOnReconnect` don't run after it.
onPushProgress(() => void refreshTables());
setPushForShifts(pushIfAllowed);
onTerminalChanged(markUnsentItems);
onStaffRemovalNeeded(
  () => void deleteFormerStaff().catch(logAndReturn("delete the staff of a former branch")),
);
subscribeSession(() => void closeDemoShift());
subscribeSession(() => void removeDemoDataOnceConnected());
onServerChosen(() => void removeDemoDataOnceConnected());
// After a change of the session, a customer display may be paired with a different till.
subscribeSession(refreshDisplayTransport);
// Repeats the shown bill every 30 seconds. A customer display that gets no message for so long
// marks the bill as outdated.
onDisplayHeartbeat(resendShownBill);
const keepAlive = () => void (isLoggedIn() && setWsForeground(true));
// Keeps the app running in the background, so that live messages still arrive. Not only after a
// sign-in: the user may still be signed in from the last run.
subscribeSession(keepAlive);
// Android ends this background service when the user removes the app from the recent apps, but
// often keeps the app itself running. So the service starts again when the user returns.
appState.subscribe((isActive) => void (isActive && keepAlive()));
onSessionEnd(() => void setWsForeground(false));
setPrinterScreenOpener(() => openRoute("Printers"));
setQueuedTicketReview(reviewQueuedTicket);
setGuestsLeftHandler((tables) => reserveForNextGuests(tables));

onUserRequestDone(readMerchantSettingsDaily);
onUserRequestDone(retryFailedReads);

onSignedIn(({ online, terminalId }) => {
  startRealtime();
  restoreAutoSyncPrefs().catch(logAndReturn("begin the automatic push"));
  // Without tokens, the backend would refuse the requests below, and the refusal would end the
  // session.
  if (!online) return;
  clearPosPinCache();
  // A user who was signed out by a takeover may have left unsent sales and cash counts.
  pushAfterOutage()
    .catch(logAndReturn("push after an outage"))
    .then(flushPendingCashCloses)
    .catch(logAndReturn("send a drawer's count"));
  clearFailedReads();
  readMerchantSettings(terminalId);
  // The last run may have ended before it had reported its tables to the backend.
  void pullMasterDataDaily().then(refreshTables);
  // Reports earlier sign-outs that couldn't be reported at the time.
  flushPendingRevokes().catch(logAndReturn("report earlier sign-outs"));
});
