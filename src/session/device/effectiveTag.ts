import { getBinding } from "../binding";
import { getSession } from "../session";
import { getSessionTag } from "../sessionTerminal";
import { getDeviceRole } from "./deviceRole";
import { normalizeTag, type TerminalTag } from "./terminalTag";

/** The tag that live messages, notifications and prints are filtered by. */
export function resolveEffectiveTag(tag?: unknown): TerminalTag {
  return normalizeTag(tag) ?? getSessionTag();
}

/** What the device is there for, whoever is signed in: the binding's tag, else the device's role. */
export function getPlaceTag(): TerminalTag {
  return normalizeTag(getBinding()?.tag) ?? getDeviceRole();
}

/** What somebody works on the device as: the session's tag, else the device's role. */
export function getWorkTag(): TerminalTag {
  return normalizeTag(getSession()?.terminalTag) ?? getDeviceRole();
}
