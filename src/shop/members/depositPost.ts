import { isDone } from "../../backend/api/answers";
import { ApiPath } from "../../backend/api/apiPath";
import { askInTime } from "../../backend/api/wire";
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

/** Tells the backend once, and waits 8 seconds at most. Never fails. */
export async function postDepositOnce(deposit: DepositPost): Promise<{ posted: boolean }> {
  const { key, memberId, amount, method, note = "" } = deposit;
  const ids = { clientId: key, client_id: key, uuid: key };
  const body = { memberId, amount, paymentMethod: method, note, ...ids };
  const answer = await askInTime(ApiPath.depositTopup, { body, idempotencyKey: key });
  return { posted: answer !== null && isDone(answer.ok, answer.data) };
}
