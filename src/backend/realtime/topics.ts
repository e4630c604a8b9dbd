import { readText } from "../../base/reading";
import type { TerminalTag } from "../../session/device/terminalTag";

/**
 * What a live message is about, judged by its type alone. This decides which terminals get the
 * message.
 */
export type WsTopic =
  "session" | "call" | "display" | "kitchen" | "queue" | "online-order" | "generic";

/** The first rule that matches counts. */
const RULES: readonly [RegExp, WsTopic][] = [
  [/session|kick|takeover|revoke|logout/, "session"],
  [/^(call|ready)($|[:_-])/, "call"],
  [/cart|payment|qr|display_order|updatecustomerdisplay/, "display"],
  [/kitchen|ticket|order[-_]accepted/, "kitchen"],
  [/queue/, "queue"],
  [/online|qel|self[-_]order|incoming|order/, "online-order"],
];

const TOPICS_OF_TAG: Readonly<Record<TerminalTag, readonly WsTopic[]>> = {
  full_access: ["online-order", "kitchen", "generic"],
  kasir: ["online-order", "generic"],
  dapur: ["kitchen", "generic"],
  view_pelanggan: ["display", "call"],
  view_queue: ["queue", "call"],
};

export function classifyWsTopic(type: unknown): WsTopic {
  const lower = readText(type).toLowerCase();
  return RULES.find(([pattern]) => pattern.test(lower))?.[1] ?? "generic";
}

/**
 * Whether a terminal with this tag gets messages of this type. Every device gets messages that end
 * a session, even if its tag is unknown.
 */
export function shouldDeliverToTag(tag: string, type: unknown): boolean {
  const topic = classifyWsTopic(type);
  if (topic === "session") return true;
  return Object.hasOwn(TOPICS_OF_TAG, tag) && TOPICS_OF_TAG[tag as TerminalTag].includes(topic);
}
