import { ApiPath } from "../../backend/api/apiPath";
import { postImmediate } from "../../backend/api/postImmediate";
import type { TopUpNote } from "../../backend/outbox/entries";
import { bodyOf } from "../../backend/outbox/itemBody";
import { uuidv7 } from "../../base/ids";

export type DepositPost = {
  key: string;
  memberId: string;
  amount: number;
  /** "Tunai", "QRIS", "EDC" or "Transfer". */
  method: string;
  note?: string;
};

/** Made once for each top-up: under it the backend books the money once, whatever road it comes by. */
export function newDepositKey(): string {
  return `dep-${uuidv7()}`;
}

/** What is posted at once, waits in the outbox, and goes out once more with the deposit's row. */
export function depositNoteOf(deposit: DepositPost): TopUpNote {
  const { key, memberId, amount, method, note = "" } = deposit;
  const money = { nominal: amount, method, amount, paymentMethod: method };
  return { kind: "deposit-topup", memberId, ...money, note, clientId: key };
}

/** Tells the backend once, and waits 8 seconds at most. Never fails. */
export async function postDepositOnce(deposit: DepositPost): Promise<{ posted: boolean }> {
  const body = bodyOf({ id: deposit.key, payload: depositNoteOf(deposit) });
  return { posted: await postImmediate(ApiPath.depositTopup, body) };
}
