import { enqueueSync } from "../../src/backend/outbox/outbox";
import type { OutboxItem, OutboxKind } from "../../src/backend/outbox/outboxItem";
import type { JsonRecord } from "../../src/base/reading";

/**
 * Queues any payload, such as an incomplete one, or one of an older app version. `enqueueSync`
 * accepts only current payloads.
 */
export type EnqueueUntyped = (kind: OutboxKind, payload: JsonRecord, key?: string) => OutboxItem;

export const enqueueUntyped = enqueueSync as EnqueueUntyped;
