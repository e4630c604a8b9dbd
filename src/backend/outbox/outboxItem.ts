import type { JsonRecord } from "../../base/reading";
import type { BoundTerminal } from "../../session/binding";

export type OutboxKind = "order" | "receipt" | "attendance" | "other";

/** An entry of the outbox: something that has to be sent to the backend. */
export type OutboxItem = {
  /** The key that the caller gave, or a new one. It is usually sent as the idempotency key. */
  id: string;
  /** "order" is a sale, or a later change of a sale or online order. */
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
  /** How often the backend accepted the item without returning its own id for it. */
  takenWithoutId?: number;
  /** The result of the last try, as it is shown to users. */
  note?: string;
  /** Whether the item stays on this device and is never sent. */
  local?: boolean;
  /**
   * For a sale: its table at the first try. The backend may have received that try even if its
   * answer got lost.
   */
  toldTable?: string;
  /**
   * For a sale that was changed after the first try: its earlier payloads, the newest first. The
   * backend accepts only one payload under the item's key, and that may be one of these.
   */
  toldAs?: JsonRecord[];
  /** The sale's number in the backend, if another sale has this sale's own number there. */
  toldNo?: string;
  /** The terminal that the item was made for, if the device has been bound to another one since. */
  madeAt?: EntryOrigin;
};

export type EntryOrigin = Pick<BoundTerminal, "terminalCode" | "branchId"> & {
  /** The address of the server that the item is for. Missing in items of earlier versions. */
  server?: string;
};
