import { enqueueSync } from "../../src/backend/outbox/outbox";
import type { OutboxItem, OutboxKind } from "../../src/backend/outbox/outboxItem";
import type { JsonRecord } from "../../src/base/reading";

/** `enqueueSync` for whatever any version may have stored, whole or in part. */
export type QueueAnything = (kind: OutboxKind, payload: JsonRecord, key?: string) => OutboxItem;

export const queueAnything = enqueueSync as QueueAnything;
