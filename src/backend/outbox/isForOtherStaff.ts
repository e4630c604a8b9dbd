import { readText } from "../../base/reading";
import { getSessionUserId } from "../../session/session";
import { hasEntryName, W1_OP_CLOCK_IN, W1_OP_CLOCK_OUT } from "./entries";
import type { OutboxItem } from "./outboxItem";

/**
 * Whether the item is about the working hours of another staff member. It can't be sent before that
 * person signs in.
 */
export function isForOtherStaff(item: OutboxItem): boolean {
  if (!hasEntryName([W1_OP_CLOCK_IN, W1_OP_CLOCK_OUT], item)) return false;
  const userId = readText(item.payload.userId);
  return userId !== "" && userId !== getSessionUserId();
}
