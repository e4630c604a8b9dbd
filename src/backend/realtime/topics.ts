import { readText } from "../../base/reading";
import type { TerminalTag } from "../../session/device/terminalTag";

/** What a message is about, told by its type alone, and which terminals get to hear of it. */
export type WsTopic =
  "session" | "call" | "display" | "kitchen" | "queue" | "online-order" | "generic";

/** The first that fits decides. */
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

/** The end of a session concerns every device, also one whose tag nobody knows. */
export function shouldDeliverToTag(tag: string, type: unknown): boolean {
  const topic = classifyWsTopic(type);
  if (topic === "session") return true;
  return Object.hasOwn(TOPICS_OF_TAG, tag) && TOPICS_OF_TAG[tag as TerminalTag].includes(topic);
}
