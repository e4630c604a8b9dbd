import { getSessionTag } from "../sessionTerminal";
import { normalizeTag, type TerminalTag } from "./terminalTag";

/** The tag that live messages, notifications and prints are filtered by. */
export function resolveEffectiveTag(tag?: unknown): TerminalTag {
  return normalizeTag(tag) ?? getSessionTag();
}
