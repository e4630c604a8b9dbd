import { onTokensRenewed } from "../backend/api/tokenRefresh";
import { notifyLocal } from "../backend/notifications/notifyLocal";
import {
  notifyPushSyncSuccess,
  registerPushToken,
} from "../backend/notifications/pushRegistration";
import { markFormerTerminal } from "../backend/outbox/outbox";
import { onReconnected } from "../backend/realtime/catchUp";
import { startRealtime, stopRealtime } from "../backend/realtime/channels";
import { subscribeTerminalEvents } from "../backend/realtime/eventStreams";
import { onWsMessage } from "../backend/realtime/messages";
import { getBinding } from "../session/binding";
import { revokeKickedSession } from "../session/forcedEnd";
import { setKickNotice } from "../session/kickNotice";
import { onSessionEnd } from "../session/listeners";
import { onTerminalChanged } from "../session/server";
import { getSession, subscribeSession } from "../session/session";
import { closeUnwatchedDisplay } from "../shop/displays/displayBus";
import { flushPendingCashCloses } from "../shop/shifts/flushCashCloses";
import { setShiftPush } from "../shop/shifts/tellBackend";
import { onSignedIn } from "../staff/signIn/complete";
import { pullMaster, pullUnlessPulled } from "../sync/pull/pullMaster";
import { pushIfAllowed, pushOverWifi, restoreAutoSyncPrefs } from "../sync/push/autoPush";
import { onPushed, onPushProgress } from "../sync/push/push";
import { flushPendingRevokes } from "../sync/push/revokes";
import { closeSeededShift } from "../sync/seed/demoShift";
import { seedIfEmpty } from "../sync/seed/seedIfEmpty";
import { readMerchantSettings, readMerchantSettingsDaily } from "./dailySettings";
import type { RootServices } from "./services";

/**
 * The one place where modules meet that must not know each other. Here stands what the root calls;
 * later modules also register with each other in this file.
 */

export const rootServices: RootServices = {
  getSession,
  getBinding,
  revokeKickedSession,
  setKickNotice,
  seedIfEmpty,
  flushPendingRevokes,
  restoreAutoSyncPrefs,
  pullMaster,
  startRealtime,
  stopRealtime,
  onWsMessage,
  subscribeTerminalEvents,
  registerPushToken,
  notifyLocal,
};

onSessionEnd(stopRealtime);
onSessionEnd(closeUnwatchedDisplay);
onReconnected(async () => {
  // The backend's stock still has in it what was sold during the outage.
  await pushIfAllowed().catch(() => {});
  await pullMaster();
});
onPushed(notifyPushSyncSuccess);
// The drawers' counts wait until the sales that they counted have arrived.
onPushProgress(() => void flushPendingCashCloses().catch(() => {}));
setShiftPush(pushOverWifi);
onTerminalChanged(markFormerTerminal);
subscribeSession(() => void closeSeededShift());

onTokensRenewed(readMerchantSettingsDaily);

onSignedIn(({ online, terminalId }) => {
  startRealtime();
  restoreAutoSyncPrefs().catch(() => {});
  // Without tokens the backend would refuse the rest, and end the session.
  if (!online) return;
  readMerchantSettings(terminalId);
  pullUnlessPulled().catch(() => {});
  flushPendingCashCloses().catch(() => {});
  // Those who signed out while the backend couldn't be told.
  flushPendingRevokes().catch(() => {});
});
