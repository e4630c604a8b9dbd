import type { JsonRecord } from "../../base/reading";
import type { BoundTerminal } from "../../session/binding";

export type OutboxKind = "order" | "receipt" | "attendance" | "other";

/**
 * An entry of the outbox: a change that is queued for the backend, or a note that stays on this
 * device.
 */
export type OutboxItem = {
  /** The key that the caller gave, or a new one. It is usually sent as the idempotency key. */
  id: string;
  /**
   * "order": a sale, a later payment of a shared bill, or a change such as a void. Operations on an
   * order that the backend has, such as its payment, are "other".
   */
  kind: OutboxKind;
  payload: JsonRecord;
  createdAt: string;
  /**
   * Queued, failed at the last try, or done. A failed item is tried again. A done item was sent, or
   * needn't be sent.
   */
  status: "antre" | "gagal" | "terkirim";
  /** When sending it last failed. */
  triedAt?: string;
  /**
   * At the last try the backend refused this item, or the item couldn't be sent as it is. Further
   * tries may never succeed.
   */
  isRefused?: boolean;
  /** Whether `isRefused` has ever been true, whatever later tries resulted in. */
  wasRefused?: true;
  /**
   * How often the backend accepted the item without returning the id of the order or cash session
   * that it made.
   */
  takenWithoutId?: number;
  /** The result of the last try, as it is shown to users. */
  note?: string;
  /** Set by a push that had nothing to send for this item. The item is never sent. */
  local?: boolean;
  /** For a sale: the backend may have received the present payload, even if no answer came. */
  isTold?: true;
  /**
   * For a sale that was changed after a try: the payloads of earlier tries, the newest first. The
   * backend accepts only one payload under the item's key, and that may be one of these.
   */
  toldAs?: JsonRecord[];
  /** The sale's number in the backend, if another sale has this sale's own number there. */
  toldNo?: string;
  /** The terminal for which the item was made, if the device has left that terminal since. */
  madeAt?: EntryOrigin;
};

export type EntryOrigin = Pick<BoundTerminal, "terminalCode" | "branchId"> & {
  /** The address of the server that the item is for. Missing in items of earlier versions. */
  server?: string;
};
