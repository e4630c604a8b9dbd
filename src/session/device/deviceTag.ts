import { getBinding } from "../binding";
import { getSession } from "../session";
import { getSessionTag } from "../sessionTerminal";
import { getDeviceRole } from "./deviceRole";
import { normalizeTag, type TerminalTag } from "./terminalTag";

/**
 * Returns the given tag. If it is missing or unknown, returns the session's tag; if that is missing
 * or unknown too, "full_access". The result decides which live messages and notifications this
 * device shows, and which documents it prints.
 */
export function resolveEffectiveTag(tag?: unknown): TerminalTag {
  return normalizeTag(tag) ?? getSessionTag();
}

/**
 * Returns what the device is used for: the tag of the terminal to which it is bound, or the
 * device's role if it isn't bound. It doesn't matter who is signed in.
 */
export function getBoundOrDeviceTag(): TerminalTag {
  return normalizeTag(getBinding()?.tag) ?? getDeviceRole();
}

/**
 * Returns the tag of the terminal on which the user is signed in. If there is no session, or if the
 * app doesn't know its tag, returns the device's role.
 */
export function getSessionOrDeviceTag(): TerminalTag {
  return normalizeTag(getSession()?.terminalTag) ?? getDeviceRole();
}
