import { ApiPath } from "../../backend/api/apiPath";
import { postImmediate } from "../../backend/api/postImmediate";
import type { TopUpEntry } from "../../backend/outbox/entries";
import { requestBodyOf } from "../../backend/outbox/itemBody";
import { uuidv7 } from "../../base/ids";

export type TopUpRequest = {
  key: string;
  memberId: string;
  amount: number;
  /** How the member has paid: "Tunai" (cash), "QRIS", "EDC" or "Transfer". */
  method: string;
  note?: string;
};

/**
 * Creates the idempotency key of a top-up. Each attempt to send the top-up uses this key, so that
 * the backend books it once.
 */
export function newDepositKey(): string {
  return `dep-${uuidv7()}`;
}

/**
 * Creates the queue entry of a top-up. The direct request sends the same data, and so does the push
 * of the top-up's database row.
 */
export function createTopUpEntry(deposit: TopUpRequest): TopUpEntry {
  const { key, memberId, amount, method, note = "" } = deposit;
  const money = { nominal: amount, method, amount, paymentMethod: method };
  return { kind: "deposit-topup", memberId, ...money, note, clientId: key };
}

/**
 * Sends a top-up to the backend, and waits 8 seconds at most. `posted`: the backend has confirmed
 * it. Without an answer, the backend may have booked it all the same. Never rejects.
 */
export async function postDepositOnce(deposit: TopUpRequest): Promise<{ posted: boolean }> {
  const body = requestBodyOf({ id: deposit.key, payload: createTopUpEntry(deposit) });
  return { posted: await postImmediate(ApiPath.depositTopup, body) };
}
