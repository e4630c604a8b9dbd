/** Sends expenses and petty cash entries to the backend. */

import { unwrap } from "../../backend/api/answers";
import { ApiPath, fillPath } from "../../backend/api/apiPath";
import {
  askTerminalApi,
  failureWithBackendReason,
  type TerminalApiResult,
} from "../../backend/api/terminalApi";
import { firstText, firstTextOrNumber, readRecord } from "../../base/reading";
import { roundHalfUp } from "../../base/rounding";
import { IMMEDIATE_TIMEOUT_MS } from "../../base/withTimeout";
import { MAX_URL_LENGTH } from "../photos/uploadPhoto";

export type TerminalExpenseInput = {
  /**
   * This device's id of the expense. The backend uses it to recognise an expense that is sent
   * again.
   */
  clientExpenseId: string;
  /** `EXPENSE` or `PETTY_CASH`. */
  kind: string;
  amount: number;
  note: string;
  occurredAt: string;
  photoUrl?: string;
};

export type TerminalExpenseAck = {
  /** The backend's id of the expense; may be empty. */
  id: string;
  /** The backend had already booked the expense. */
  duplicate: boolean;
  photoUrl: string;
};

export function createTerminalExpense(
  terminalId: string,
  input: TerminalExpenseInput,
): Promise<TerminalApiResult<TerminalExpenseAck>> {
  const { clientExpenseId, kind, occurredAt } = input;
  const photoUrl = input.photoUrl?.trim().slice(0, MAX_URL_LENGTH);
  const body = {
    clientExpenseId,
    kind,
    amount: roundHalfUp(input.amount),
    note: input.note.slice(0, 500),
    occurredAt,
    ...(photoUrl && { photoUrl }),
  };
  return askTerminalApi<TerminalExpenseAck>(
    fillPath(ApiPath.terminalExpenses, { id: terminalId }),
    { body, patienceMs: IMMEDIATE_TIMEOUT_MS },
    (_, { body: ack }) => ({ ...readAck(ack), duplicate: false }),
    failureWithBackendReason,
    ({ status, body: refusal }) => {
      const ack = readAck(refusal);
      return status === 409 && ack.id ? { ...ack, duplicate: true } : undefined;
    },
  );
}

function readAck(body: unknown): Omit<TerminalExpenseAck, "duplicate"> {
  const data = readRecord(unwrap(body).data);
  const places = [readRecord(data.data), data, body];
  return {
    id: firstTextOrNumber(places, ["id", "existingId", "existing_id", "expenseId", "expense_id"]),
    photoUrl: firstText(places, ["photoUrl", "photo_url", "photoURL"]).slice(0, MAX_URL_LENGTH),
  };
}
