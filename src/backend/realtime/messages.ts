import { createListeners } from "../../base/listeners";
import { type JsonRecord, readRecord, readText } from "../../base/reading";
import { getTerminal } from "../../session/binding";
import { resolveEffectiveTag } from "../../session/device/deviceTag";
import type { TerminalTag } from "../../session/device/terminalTag";
import { signOutIfKicked } from "./kick";
import { classifyWsTopic, shouldDeliverToTag } from "./topics";

/** A message that the backend sends on a live channel. */
export type WsMessage = {
  type: string;
  payload?: unknown;
  /**
   * How old the message can be, in milliseconds. Right after a connection has opened, the backend
   * sends messages that it has kept while the device was offline. 0 if the message is certainly
   * new; infinite for the first messages after the start of the app or a sign-in.
   */
  awayMs?: number;
};

const listeners = createListeners<[WsMessage]>();

/** Calls the listener with each message that is meant for this terminal. */
export const onWsMessage = listeners.subscribe;

/** Returns the tag that decides which live messages this device gets. */
export function getRealtimeTag(): TerminalTag {
  return resolveEffectiveTag();
}

/**
 * Passes a message on to the listeners if it is meant for this terminal. If it says that the user
 * has lost the terminal, signs them out first.
 */
export function deliverMessage(frame: JsonRecord, awayMs = 0): void {
  const { type } = frame;
  if (typeof type !== "string" || type === "") return;
  // This comes first, so that the user is already signed out when the listeners are called.
  if (/kick|takeover/i.test(type)) signOutIfKicked(frame.payload);
  if (isOfOtherBranch(frame.payload) && classifyWsTopic(type) !== "session") return;
  if (shouldDeliverToTag(getRealtimeTag(), type)) listeners.notify({ ...frame, type, awayMs });
}

/**
 * Whether the message names a branch other than this device's own. The backend sends each message
 * to all devices of the merchant.
 */
function isOfOtherBranch(payload: unknown): boolean {
  const branchId = readText(readRecord(payload).branchId).trim();
  const own = getTerminal().branchId;
  return branchId !== "" && own !== "" && branchId !== own;
}
