import type { JsonRecord } from "../../base/reading";
import type { BoundTerminal } from "../../session/binding";

export type OutboxKind = "order" | "receipt" | "attendance" | "other";

export type OutboxItem = {
  /** The caller's key, or a new one. Whatever sends the item uses it as idempotency key. */
  id: string;
  /** "order": a sale, or a later change of one. */
  kind: OutboxKind;
  payload: JsonRecord;
  createdAt: string;
  /** Waiting, failed or sent. */
  status: "antre" | "gagal" | "terkirim";
  /** When it last failed. */
  triedAt?: string;
  /** It has failed for a reason of its own, and may never be taken. */
  isRefused?: boolean;
  /** It was refused once, whatever later attempts came to. */
  wasRefused?: true;
  /** How often the backend has taken it without the id by which it is known there. */
  takenWithoutId?: number;
  /** What the last attempt came to, for people to read. */
  note?: string;
  /** It concerns this device alone. */
  local?: boolean;
  /** Of a sale: the table of its first attempt. That one may have arrived, and its answer got lost. */
  toldTable?: string;
  /** If it was changed after that: as it went out before, the newest first. Under its key the backend takes one. */
  toldAs?: JsonRecord[];
  /** The number that the backend knows it by, when another sale has its own. */
  toldNo?: string;
  /** Where it was made, when the device has become another terminal since. */
  madeAt?: TerminalMark;
};

export type TerminalMark = Pick<BoundTerminal, "terminalCode" | "branchId"> & {
  /** The address of the only server that it is for; absent in marks of earlier versions. */
  server?: string;
};
