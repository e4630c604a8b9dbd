/**
 * The one place where modules meet that must not know each other: what happens in one is told to the
 * other here, by a registration.
 */

import { onUserAnswered, setUnauthorizedHandler } from "../backend/api/apiFetch";
import { loadNotif } from "../backend/notifications/preferences";
import { notifyPushSyncSuccess } from "../backend/notifications/pushRegistration";
import { markFormerTerminal } from "../backend/outbox/outbox";
import { onReconnected } from "../backend/realtime/catchUp";
import { startRealtime, stopRealtime } from "../backend/realtime/channels";
import { onWsMessage } from "../backend/realtime/messages";
import { logFailure } from "../base/appLog";
import { noteFailure, setFailureLog } from "../base/failures";
import { appState } from "../platform/appState";
import { openRoute } from "../screens/navigation";
import { onTerminalChanged } from "../session/binding";
import { onPlaceLeft } from "../session/formerPlace";
import { onSessionEnd } from "../session/listeners";
import { onServerChosen } from "../session/server";
import { isLoggedIn, subscribeSession } from "../session/session";
import { reserveAgain } from "../shop/bookings/keptTables";
import {
  closeUnwatchedDisplay,
  onDisplayBeat,
  refreshDisplayTransport,
} from "../shop/displays/displayBus";
import { takeInTicket } from "../shop/kitchen/incomingTickets";
import { reviewPaper } from "../shop/kitchen/waitingPaper";
import { announceMissedOrders, announceOrder, readOrderNews } from "../shop/onlineOrders/orderNews";
import { noteOrdersUnseen } from "../shop/onlineOrders/unseenOrders";
import { publishAgain } from "../shop/orders/publishedBill";
import { askForPosPin, clearPosPinCache } from "../shop/payment/posPin";
import { setWsForeground } from "../shop/printing/nativePrinter";
import { setWayToPrinters } from "../shop/printing/printDocument";
import { drainPrintQueue, setTicketReview } from "../shop/printing/printLine";
import { flushPendingCashCloses } from "../shop/shifts/flushCashCloses";
import { setShiftPush } from "../shop/shifts/tellBackend";
import { setLeaving } from "../shop/tables/tableTimers";
import { onSignedIn } from "../staff/signIn/complete";
import { forgetFormerPlace } from "../staff/signIn/formerStaff";
import { pullMaster } from "../sync/pull/pullMaster";
import { refreshTables } from "../sync/pull/refreshTables";
import { pushAfterOutage, pushOverWifi, restoreAutoSyncPrefs } from "../sync/push/autoPush";
import { onPushed, onPushProgress } from "../sync/push/push";
import { flushPendingRevokes } from "../sync/push/revokes";
import { dropDemoData } from "../sync/seed/demoData";
import { closeSeededShift } from "../sync/seed/demoShift";
import {
  forgetMissed,
  readMasterData,
  readMerchantSettings,
  readMerchantSettingsDaily,
  readMissed,
} from "./dailySettings";
import { endRefusedSession, hasOwnNotice } from "./notices";

setFailureLog(logFailure);
setUnauthorizedHandler(endRefusedSession);
onSessionEnd(stopRealtime);
onSessionEnd(closeUnwatchedDisplay);
onReconnected(async () => {
  // The backend's stock still has in it what was sold during the outage.
  await pushAfterOutage().catch(noteFailure("push after an outage"));
  await pullMaster();
});
onReconnected(async () => {
  // Not waited for: a printer that doesn't answer would hold up everything else.
  void drainPrintQueue();
});
onReconnected(announceMissedOrders);
// The next payment doesn't wait for the answer.
onReconnected(askForPosPin);
// Also while the kitchen's screen is closed: at a bar, somebody may be selling.
// Whether it prints there is read first.
onWsMessage((message) => void loadNotif().then(() => takeInTicket(message)));
onWsMessage((message) => {
  if (!hasOwnNotice(message)) announceOrder(message);
});
onWsMessage((message) => {
  if (readOrderNews(message) !== null) noteOrdersUnseen(true);
});
onPushed(notifyPushSyncSuccess);
// The drawers' counts wait until the sales that they counted have arrived.
onPushProgress(() => void flushPendingCashCloses().catch(noteFailure("send a drawer's count")));
// A table that changed during a few lost seconds: no channel breaks for so short a time, and comes back.
onPushProgress(() => void refreshTables());
setShiftPush(pushOverWifi);
onTerminalChanged(markFormerTerminal);
onPlaceLeft(
  () => void forgetFormerPlace().catch(noteFailure("forget the staff of a former place")),
);
subscribeSession(() => void closeSeededShift());
subscribeSession(() => void dropDemoData());
onServerChosen(() => void dropDemoData());
// A customer display may have been paired with another till.
subscribeSession(refreshDisplayTransport);
// A display that hears nothing for a while takes its till for dead.
onDisplayBeat(publishAgain);
const keepAlive = () => void (isLoggedIn() && setWsForeground(true));
// Whoever was signed in when the app ended has no sign-in, but messages to wait for.
subscribeSession(keepAlive);
// Android ends the service when the user removes the app from the recent apps, but often keeps the app itself running.
appState.subscribe((isActive) => void (isActive && keepAlive()));
onSessionEnd(() => void setWsForeground(false));
setWayToPrinters(() => openRoute("Printers"));
setTicketReview(reviewPaper);
setLeaving((tables) => reserveAgain(tables));

onUserAnswered(readMerchantSettingsDaily);
onUserAnswered(readMissed);

onSignedIn(({ online, terminalId }) => {
  startRealtime();
  restoreAutoSyncPrefs().catch(noteFailure("begin the automatic push"));
  // Without tokens the backend would refuse the rest, and end the session.
  if (!online) return;
  clearPosPinCache();
  // Whoever was signed out by a take-over may have left sales behind, and drawers that counted them.
  pushAfterOutage()
    .catch(noteFailure("push after an outage"))
    .then(flushPendingCashCloses)
    .catch(noteFailure("send a drawer's count"));
  forgetMissed();
  readMerchantSettings(terminalId);
  // The app may have ended before the backend could hear of its tables.
  void readMasterData().then(refreshTables);
  // Those who signed out while the backend couldn't be told.
  flushPendingRevokes().catch(noteFailure("tell of earlier sign-outs"));
});
