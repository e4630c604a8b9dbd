import type { WsMessage } from "../backend/realtime/messages";
import type { SseEvent } from "../backend/realtime/sseParser";
import type { Unsubscribe } from "../base/listeners";
import type { Session, TerminalBinding } from "../session/types";

/** What the root asks before anything is shown. */
export type StateServices = {
  loadServerState: () => Promise<void>;
  hydrateTerminalState: () => Promise<{ binding: TerminalBinding | null }>;
  getSession: () => Session | null;
  /** Calls the listener at once when a session is known already. */
  subscribeSession: (listener: () => void) => Unsubscribe;
  getBinding: () => TerminalBinding | null;
};

/** What it asks of the modules that it starts and connects from then on. */
export type RootServices = Pick<StateServices, "getSession" | "getBinding"> & {
  /** Ends the session of that user, or of whoever is signed in; false when it doesn't apply. */
  revokeKickedSession: (userId?: string) => boolean;
  setKickNotice: (text: string) => void;
  flushPendingRevokes: () => Promise<void>;
  restoreAutoSyncPrefs: () => Promise<void>;
  /** Without domains it pulls them all. */
  pullMaster: (domains?: string[]) => Promise<unknown>;
  seedIfEmpty: () => Promise<unknown>;
  startRealtime: () => void;
  stopRealtime: () => void;
  onWsMessage: (listener: (message: WsMessage) => void) => Unsubscribe;
  subscribeTerminalEvents: (terminalId: string, listener: (event: SseEvent) => void) => Unsubscribe;
  registerPushToken: (username: string, terminalCode: string) => Promise<void>;
  notifyLocal: (title: string, body: string, data: Record<string, string>) => Promise<void>;
};
