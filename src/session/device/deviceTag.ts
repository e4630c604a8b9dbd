import { getBinding } from "../binding";
import { getSession } from "../session";
import { getSessionTag } from "../sessionTerminal";
import { getDeviceRole } from "./deviceRole";
import { normalizeTag, type TerminalTag } from "./terminalTag";

/**
 * Returns the tag that decides which live messages, notifications and prints are for this device:
 * the given one, else that of the session. "full_access" if neither is known.
 */
export function resolveEffectiveTag(tag?: unknown): TerminalTag {
  return normalizeTag(tag) ?? getSessionTag();
}

/**
 * Returns what the device is used for, whoever is signed in: the binding's tag, or the device's
 * role if there is none.
 */
export function getBoundOrDeviceTag(): TerminalTag {
  return normalizeTag(getBinding()?.tag) ?? getDeviceRole();
}

/**
 * Returns what the signed-in user works as on this device: the session's tag, or the device's role
 * if there is none.
 */
export function getSessionOrDeviceTag(): TerminalTag {
  return normalizeTag(getSession()?.terminalTag) ?? getDeviceRole();
}
