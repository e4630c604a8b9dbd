import { readText } from "../../base/reading";
import { getSessionUser } from "../../session/session";
import { isOneOf, W1_OP_CLOCK_IN, W1_OP_CLOCK_OUT } from "./entries";
import type { OutboxItem } from "./outboxItem";

/** Whether it is about the hours of a colleague: it waits until they sign in, and not for the network. */
export function isOfColleague(item: OutboxItem): boolean {
  if (!isOneOf([W1_OP_CLOCK_IN, W1_OP_CLOCK_OUT], item)) return false;
  const userId = readText(item.payload.userId);
  return userId !== "" && userId !== getSessionUser();
}
