import { firstTextOrNumber, type JsonRecord } from "../../base/reading";
import { getTerminal } from "../../session/binding";
import type { OutboxItem, TerminalMark } from "./outboxItem";

/**
 * What the older routes get of an item of the outbox, whether they are asked at once or by the push. Under one key
 * the backend takes no other body.
 */
export function bodyOf(
  { id, payload }: Pick<OutboxItem, "id" | "payload">,
  madeAt: TerminalMark = getTerminal(),
): JsonRecord & { outboxId: string } {
  const clientId = firstTextOrNumber([payload], ["client_id", "clientId"]) || id;
  return { ...payload, ...identityOf(clientId, madeAt), clientId, outboxId: id };
}

/** By these the backend knows what it gets, and from where. */
export function identityOf(id: string, { branchId, terminalCode }: TerminalMark) {
  return { client_id: id, uuid: id, branchId, terminalCode };
}
