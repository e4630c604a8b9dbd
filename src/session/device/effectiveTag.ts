import { getSession } from "../session";
import { getSessionTag } from "../sessionTerminal";
import { getDeviceRole } from "./deviceRole";
import { normalizeTag, type TerminalTag } from "./terminalTag";

/** The tag that live messages, notifications and prints are filtered by. */
export function resolveEffectiveTag(tag?: unknown): TerminalTag {
  return normalizeTag(tag) ?? getSessionTag();
}

/** What the device works as: by its session, or else by what it was set up for. */
export function tagAtWork(): TerminalTag {
  return normalizeTag(getSession()?.terminalTag) ?? getDeviceRole();
}
