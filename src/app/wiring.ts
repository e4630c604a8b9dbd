import { notifyLocal } from "../lib/notifications/notifyLocal";
import { registerPushToken } from "../lib/notifications/pushRegistration";
import { onReconnected } from "../lib/realtime/catchUp";
import { startRealtime, stopRealtime } from "../lib/realtime/channels";
import { closeUnwatchedDisplay } from "../lib/realtime/displayBus";
import { subscribeTerminalEvents } from "../lib/realtime/eventStreams";
import { onWsMessage } from "../lib/realtime/messages";
import { seedIfEmpty } from "../lib/seed/seedIfEmpty";
import { onSignedIn } from "../lib/signIn/complete";
import { getBinding } from "../session/binding";
import { revokeKickedSession } from "../session/forcedEnd";
import { setKickNotice } from "../session/kickNotice";
import { onSessionEnd } from "../session/listeners";
import { getSession } from "../session/session";
import type { RootServices } from "./services";

/**
 * The one place where modules meet that must not know each other. Here stands what the root calls;
 * later modules also register with each other in this file.
 */

/**
 * The modules that are still missing, and how a device without them behaves. A line goes when its
 * module lands.
 */
const missing = {
  // Push and pull
  flushPendingRevokes: async () => {},
  restoreAutoSyncPrefs: async () => {},
  pullMaster: () => Promise.reject(new Error("nothing pulls master data yet")),
} satisfies Partial<RootServices>;

export const rootServices: RootServices = {
  ...missing,
  getSession,
  getBinding,
  revokeKickedSession,
  setKickNotice,
  seedIfEmpty,
  startRealtime,
  stopRealtime,
  onWsMessage,
  subscribeTerminalEvents,
  registerPushToken,
  notifyLocal,
};

onSessionEnd(stopRealtime);
onSessionEnd(closeUnwatchedDisplay);
onReconnected(() => rootServices.pullMaster());

onSignedIn(({ online }) => {
  startRealtime();
  rootServices.restoreAutoSyncPrefs().catch(() => {});
  // Those who signed out while the backend couldn't be told.
  if (online) rootServices.flushPendingRevokes().catch(() => {});
});
