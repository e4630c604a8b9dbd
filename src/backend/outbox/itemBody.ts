import { firstTextOrNumber, type JsonRecord } from "../../base/reading";
import { getTerminal } from "../../session/binding";
import type { EntryOrigin, OutboxItem } from "./outboxItem";

/**
 * Builds the body of a request from an outbox item: its payload, its ids and its terminal. If an
 * item is sent directly first, and by a push later, both must use this function, because the
 * backend accepts only one body under an idempotency key.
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
