import { firstTextOrNumber, type JsonRecord } from "../../base/reading";
import { getTerminal } from "../../session/binding";
import type { OutboxItem, TerminalMark } from "./outboxItem";

/**
 * Makes the request body for the older routes from an outbox item. Direct requests and the push
 * must both use it, because the backend accepts only one body under an idempotency key.
 */
export function bodyOf(
  { id, payload }: Pick<OutboxItem, "id" | "payload">,
  madeAt: TerminalMark = getTerminal(),
): JsonRecord & { outboxId: string } {
  const clientId = firstTextOrNumber([payload], ["client_id", "clientId"]) || id;
  return { ...payload, ...identityOf(clientId, madeAt), clientId, outboxId: id };
}

/** Returns the fields that identify the request, and the terminal that it comes from. */
export function identityOf(id: string, { branchId, terminalCode }: TerminalMark) {
  return { client_id: id, uuid: id, branchId, terminalCode };
}
