import { firstTextOrNumber, type JsonRecord } from "../../base/reading";
import { getTerminal } from "../../session/binding";
import type { EntryOrigin, OutboxItem } from "./outboxItem";

/**
 * Builds the body of a request from an outbox item: its payload, its ids and its terminal. If the
 * item is first sent directly and later by a push, both requests must have the same body, because
 * the backend accepts only one under an idempotency key.
 */
export function requestBodyOf(
  { id, payload }: Pick<OutboxItem, "id" | "payload">,
  madeAt: EntryOrigin = getTerminal(),
): JsonRecord & { outboxId: string } {
  const clientId = firstTextOrNumber([payload], ["client_id", "clientId"]) || id;
  return { ...payload, ...requestIdentityOf(clientId, madeAt), clientId, outboxId: id };
}

/** Returns the fields that identify the request, and the terminal that it comes from. */
export function requestIdentityOf(id: string, { branchId, terminalCode }: EntryOrigin) {
  return { client_id: id, uuid: id, branchId, terminalCode };
}
