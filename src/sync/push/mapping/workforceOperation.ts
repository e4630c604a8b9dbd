import { unwrap } from "../../../backend/api/answers";
import { ApiPath, fillPath } from "../../../backend/api/apiPath";
import { isUnsent, listOutbox, type OutboxItem } from "../../../backend/outbox/outbox";
import { type JsonRecord, readRecord, readText, readWhole } from "../../../base/reading";
import {
  clearCashSessionId,
  getCashSessionId,
  isServerSessionId,
  setCashSessionId,
} from "../../../shop/shifts/cashSession";
import type { PendingCashClose } from "../../../shop/shifts/pendingCashCloses";
import {
  noteField,
  toNote,
  W1_OP_CASH_APPROVE,
  W1_OP_CASH_CLOSE,
  W1_OP_CASH_MOVE,
  W1_OP_CASH_OPEN,
  W1_OP_CLOCK_IN,
  W1_OP_CLOCK_OUT,
  W1_OP_EOD_CLOSE,
} from "../../../shop/shifts/workforceOperations";
import type { OperationRequest } from "./merchantOperation";

export type WorkforceRequest = OperationRequest & {
  /** What the device has to remember once the backend has taken it. */
  afterSend?: (answer: unknown) => Promise<void>;
  /** The drawer that it closes. */
  closes?: Omit<PendingCashClose, "at">;
};

/** A text tells why it isn't sent: for good, or until the drawer has been opened at the backend. */
type Held = { blocked: string } | { waiting: string };

/** What happened to shifts and drawers; null for anything else. */
export async function krWorkforceOp({
  id,
  kind,
  payload,
}: OutboxItem): Promise<WorkforceRequest | Held | null> {
  if (kind !== "other") return null;
  const post = (path: string, body: JsonRecord) => ({ path, body, idempotencyKey: id });
  switch (payload.op) {
    case W1_OP_CLOCK_IN:
      return post(ApiPath.merchantClockIn, {});
    case W1_OP_CLOCK_OUT:
      return post(ApiPath.merchantClockOut, {});
    case W1_OP_EOD_CLOSE: {
      const date = readText(payload.date).trim();
      return post(ApiPath.merchantEodClose, date ? { date } : {});
    }
    case W1_OP_CASH_OPEN: {
      const openingCash = readWhole(payload.openingCash);
      if (openingCash < 0) return { blocked: "beWorkforce: cash-open butuh openingCash >= 0" };
      const body = { registerId: 0, openingCash, ...noteField(readText(payload.note)) };
      return { ...post(ApiPath.merchantCashOpen, body), afterSend: keepSession };
    }
    case W1_OP_CASH_MOVE:
    case W1_OP_CASH_APPROVE:
    case W1_OP_CASH_CLOSE:
      return inSession(id, payload);
    default:
      return null;
  }
}

async function keepSession(answer: unknown): Promise<void> {
  await setCashSessionId(readText(readRecord(unwrap(answer).data).id));
}

async function inSession(id: string, payload: JsonRecord): Promise<WorkforceRequest | Held> {
  const sessionId = await sessionOf(payload);
  if (!sessionId) {
    return isOpeningQueued()
      ? { waiting: "beWorkforce: menunggu sesi kas hasil open (retry)" }
      : { blocked: "beWorkforce: tanpa id sesi kas server + tanpa open tertunda" };
  }
  const post = (path: string, body: JsonRecord) => ({
    path: fillPath(path, { sessionId }),
    body,
    idempotencyKey: id,
  });
  const note = toNote(readText(payload.note));
  switch (payload.op) {
    case W1_OP_CASH_MOVE: {
      const type = readText(payload.type).trim().toUpperCase();
      const amount = readWhole(payload.amount);
      const reason = toNote(readText(payload.reason));
      return /^(PAID_IN|PAID_OUT|CASH_DROP)$/.test(type) && amount > 0 && reason
        ? post(ApiPath.merchantCashMove, { type, amount, reason })
        : { blocked: "beWorkforce: move butuh type enum + amount > 0 + reason" };
    }
    case W1_OP_CASH_APPROVE:
      return note
        ? post(ApiPath.merchantCashApprove, { note })
        : { blocked: "beWorkforce: approve butuh note 1-500 char (aturan server)" };
    default: {
      const actualCash = readWhole(payload.actualCash);
      if (actualCash < 0) return { blocked: "beWorkforce: cash-close butuh actualCash >= 0" };
      return {
        ...post(ApiPath.merchantCashClose, { actualCash, ...noteField(note) }),
        // By now another session may be open.
        afterSend: () => clearCashSessionId(sessionId),
        closes: { sessionId, actualCash, note: note || null },
      };
    }
  }
}

/** The session that it was meant for, else the one that is open now. */
async function sessionOf(payload: JsonRecord): Promise<string | null> {
  return isServerSessionId(payload.serverSessionId)
    ? readText(payload.serverSessionId).trim()
    : getCashSessionId();
}

function isOpeningQueued(): boolean {
  return listOutbox().some(
    (item) => isUnsent(item) && item.kind === "other" && item.payload.op === W1_OP_CASH_OPEN,
  );
}
