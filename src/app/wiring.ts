import { onTerminalChanged } from "../config/server";
import { pullMaster } from "../lib/master/pullMaster";
import { syncMerchantTypeFromProfile } from "../lib/merchant/syncMerchant";
import { notifyLocal } from "../lib/notifications/notifyLocal";
import { notifyPushSyncSuccess, registerPushToken } from "../lib/notifications/pushRegistration";
import { syncPosConfigFromServer } from "../lib/posConfig/syncPosConfig";
import { onReconnected } from "../lib/realtime/catchUp";
import { startRealtime, stopRealtime } from "../lib/realtime/channels";
import { closeUnwatchedDisplay } from "../lib/realtime/displayBus";
import { subscribeTerminalEvents } from "../lib/realtime/eventStreams";
import { onWsMessage } from "../lib/realtime/messages";
import { closeSeededShift } from "../lib/seed/demoShift";
import { seedIfEmpty } from "../lib/seed/seedIfEmpty";
import { onSignedIn } from "../lib/signIn/complete";
import { restoreAutoSyncPrefs } from "../lib/sync/auto";
import { markFormerTerminal } from "../lib/sync/outbox";
import { onPushed } from "../lib/sync/push";
import { flushPendingRevokes } from "../lib/sync/revokes";
import { getBinding } from "../session/binding";
import { revokeKickedSession } from "../session/forcedEnd";
import { setKickNotice } from "../session/kickNotice";
import { onSessionEnd } from "../session/listeners";
import { getSession, subscribeSession } from "../session/session";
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
onReconnected(() => pullMaster());
onPushed(notifyPushSyncSuccess);
onTerminalChanged(markFormerTerminal);
subscribeSession(() => void closeSeededShift());

onSignedIn(({ online, terminalId }) => {
  startRealtime();
  restoreAutoSyncPrefs().catch(() => {});
  syncMerchantTypeFromProfile().catch(() => {});
  if (!online) return;
  syncPosConfigFromServer(terminalId).catch(() => {});
  // Those who signed out while the backend couldn't be told.
  flushPendingRevokes().catch(() => {});
});
