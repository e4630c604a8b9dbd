import { loadServerState } from "../config/server";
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
const missing: Omit<RootServices, "loadServerState"> = {
  // Session and terminal binding
  hydrateTerminalState: async () => ({ binding: null }),
  getSession: () => null,
  subscribeSession: noSubscription,
  getBinding: () => null,
  revokeKickedSession: () => false,
  setKickNotice: nothing,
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
};

export const rootServices: RootServices = { ...missing, loadServerState };
