import { loadServerState } from "../config/server";
import { getBinding } from "../session/binding";
import { revokeKickedSession } from "../session/forcedEnd";
import { setKickNotice } from "../session/kickNotice";
import { getSession, subscribeSession } from "../session/session";
import { hydrateTerminalState } from "../session/terminal";
import type { RootServices } from "./services";

/**
 * The one place where modules meet that must not know each other. Here stands what the root calls;
 * later modules also register with each other in this file.
 */

const nothing = () => {};
const noSubscription = () => nothing;

/**
 * The modules that are still missing, and how a device without them behaves. A line goes when its
 * module lands.
 */
const missing = {
  // Push and pull
  flushPendingRevokes: async () => {},
  restoreAutoSyncPrefs: async () => {},
  pullMaster: async () => {},
  // First-run data
  seedIfEmpty: async () => {},
  // Live channels and notifications
  startRealtime: nothing,
  stopRealtime: nothing,
  onWsMessage: noSubscription,
  subscribeTerminalEvents: noSubscription,
  registerPushToken: async () => {},
  notifyLocal: async () => {},
} satisfies Partial<RootServices>;

export const rootServices: RootServices = {
  ...missing,
  loadServerState,
  hydrateTerminalState,
  getSession,
  subscribeSession,
  getBinding,
  revokeKickedSession,
  setKickNotice,
};
