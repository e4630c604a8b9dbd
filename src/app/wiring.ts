/**
 * Connects modules that must not import each other. Each line registers a function of one module
 * with another, which calls it when something happens.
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
  // Pushes first: the backend's stock doesn't include the sales of the outage yet.
  await pushAfterOutage().catch(noteFailure("push after an outage"));
  await pullMaster();
});
onReconnected(async () => {
  // Not awaited: a printer that doesn't answer would hold up everything else.
  void drainPrintQueue();
});
onReconnected(announceMissedOrders);
// Asks now whether payments need a PIN, so that the next payment doesn't wait for the answer.
onReconnected(askForPosPin);
// Also while the kitchen screen is closed: at a bar, the same device may be selling. The stored
// setting for printing tickets is read first.
onWsMessage((message) => void loadNotif().then(() => takeInTicket(message)));
onWsMessage((message) => {
  if (!hasOwnNotice(message)) announceOrder(message);
});
onWsMessage((message) => {
  if (readOrderNews(message) !== null) noteOrdersUnseen(true);
});
onPushed(notifyPushSyncSuccess);
// A cash count is sent only after the sales that it includes.
onPushProgress(() => void flushPendingCashCloses().catch(noteFailure("send a drawer's count")));
// Sends and fetches table changes that failed during an outage of a few seconds. Such an outage is
// too short to break a live channel, so `onReconnected` isn't called.
onPushProgress(() => void refreshTables());
setShiftPush(pushOverWifi);
onTerminalChanged(markFormerTerminal);
onPlaceLeft(
  () => void forgetFormerPlace().catch(noteFailure("forget the staff of a former place")),
);
subscribeSession(() => void closeSeededShift());
subscribeSession(() => void dropDemoData());
onServerChosen(() => void dropDemoData());
// The device may have been paired with another till.
subscribeSession(refreshDisplayTransport);
// A display that gets no message for 30 seconds marks what it shows as outdated.
onDisplayBeat(publishAgain);
const keepAlive = () => void (isLoggedIn() && setWsForeground(true));
// Not only at a sign-in: the user may still be signed in from the last run, and must get live
// messages too.
subscribeSession(keepAlive);
// Android ends the service when the user removes the app from the recent apps, but often keeps the
// app itself running. So the service starts again when the user returns.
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
  // Without tokens, the backend would refuse the requests below, and the refusal would end the
  // session.
  if (!online) return;
  clearPosPinCache();
  // A user who was signed out by a takeover may have left unsent sales and cash counts.
  pushAfterOutage()
    .catch(noteFailure("push after an outage"))
    .then(flushPendingCashCloses)
    .catch(noteFailure("send a drawer's count"));
  forgetMissed();
  readMerchantSettings(terminalId);
  // The last run may have ended before it had reported its tables to the backend.
  void readMasterData().then(refreshTables);
  // Reports earlier sign-outs that couldn't be reported at the time.
  flushPendingRevokes().catch(noteFailure("tell of earlier sign-outs"));
});
