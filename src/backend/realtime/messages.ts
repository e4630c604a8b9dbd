import { createListeners } from "../../base/listeners";
import { type JsonRecord, readRecord, readText } from "../../base/reading";
import { getTerminal } from "../../session/binding";
import { resolveEffectiveTag } from "../../session/device/effectiveTag";
import type { TerminalTag } from "../../session/device/terminalTag";
import { handleKick } from "./kick";
import { classifyWsTopic, shouldDeliverToTag } from "./topics";

/** What the backend says on a live channel. */
export type WsMessage = {
  type: string;
  payload?: unknown;
  /** How long the device had heard nothing, if the message may have waited for it. */
  awayMs?: number;
};

const listeners = createListeners<[WsMessage]>();

/** The listener hears the messages that are meant for a terminal like this one. */
export const onWsMessage = listeners.subscribe;

export function getRealtimeTag(): TerminalTag {
  return resolveEffectiveTag();
}

export function deliverMessage(frame: JsonRecord, awayMs = 0): void {
  const { type } = frame;
  if (typeof type !== "string" || type === "") return;
  // First, so that whoever hears the message finds the user signed out.
  if (/kick|takeover/i.test(type)) handleKick(frame.payload);
  if (isOfOtherBranch(frame.payload) && classifyWsTopic(type) !== "session") return;
  if (shouldDeliverToTag(getRealtimeTag(), type)) listeners.notify({ ...frame, type, awayMs });
}

/** Every device hears of every branch of its merchant. */
function isOfOtherBranch(payload: unknown): boolean {
  const branchId = readText(readRecord(payload).branchId).trim();
  const own = getTerminal().branchId;
  return branchId !== "" && own !== "" && branchId !== own;
}
