/** Requests with which a terminal changes a table's status or a guest's voucher in the backend. */

import { ApiPath, fillPath } from "../../backend/api/apiPath";
import {
  askTerminalApi,
  failureWithBackendReason,
  type TerminalApiResult,
} from "../../backend/api/terminalApi";
import { firstNonNull, readText, readWhole } from "../../base/reading";
import { IMMEDIATE_TIMEOUT_MS } from "../../base/withTimeout";

export type TerminalTableState = {
  id: number;
  tableNumber: string;
  status: "AVAILABLE" | "OCCUPIED";
  /**
   * The time since which the table has this status. This field, `guestName` and `partySize` are
   * null if the backend doesn't send them.
   */
  statusSince: string | null;
  guestName: string | null;
  partySize: number | null;
};

export type TableTransition = {
  status: TerminalTableState["status"];
  guestName?: string;
  partySize?: number;
};

/**
 * Changes the status of a table in the backend. The backend refuses with 409 if the party is too
 * large for the table.
 */
export function transitionTerminalTable(
  terminalId: string,
  tableId: number | string,
  { status, guestName, partySize }: TableTransition,
): Promise<TerminalApiResult<TerminalTableState>> {
  const body = {
    status,
    ...(guestName && { guestName: guestName.slice(0, 120) }),
    ...(partySize && { partySize: Math.min(40, Math.max(1, readWhole(partySize))) }),
  };
  const ids = { id: terminalId, tableId: String(tableId) };
  return askTerminalApi(
    fillPath(ApiPath.terminalTableTransition, ids),
    { body, patienceMs: IMMEDIATE_TIMEOUT_MS },
    (data) => ({
      id: readWhole(data.id),
      tableNumber: readText(data.tableNumber),
      status: readText(data.status).trim().toUpperCase() === "AVAILABLE" ? "AVAILABLE" : "OCCUPIED",
      statusSince: readText(data.statusSince) || null,
      guestName: readText(data.guestName) || null,
      partySize: (data.partySize ?? null) === null ? null : readWhole(data.partySize),
    }),
    failureWithBackendReason,
  );
}

type VoucherBurn = {
  code: string;
  /** The client id of the sale. */
  orderClientId: string;
  /** The backend counts the voucher once for this key, however often it gets the request. */
  idempotencyKey: string;
};

/**
 * Builds the request that reports a used voucher. It is sent right after the payment. If that
 * fails, the push sends it again.
 */
export function buildVoucherBurnRequest(terminalId: string, burn: VoucherBurn) {
  const { code, orderClientId, idempotencyKey } = burn;
  const path = fillPath(ApiPath.terminalVouchersBurn, { id: terminalId });
  return { path, body: { code, orderClientId, idempotencyKey }, idempotencyKey };
}

export function burnTerminalVoucher(
  terminalId: string,
  burn: VoucherBurn,
): Promise<TerminalApiResult<{ ok: boolean; redemptionId: string }>> {
  const { path, ...request } = buildVoucherBurnRequest(terminalId, burn);
  return askTerminalApi(
    path,
    { ...request, patienceMs: IMMEDIATE_TIMEOUT_MS },
    (data) => ({
      ok: data.ok !== false,
      redemptionId: readText(firstNonNull(data, "redemptionId", "id")),
    }),
    failureWithBackendReason,
  );
}

/** Releases the voucher that was used under this key, so that the guest can use it again. */
export function releaseTerminalVoucher(
  terminalId: string,
  idempotencyKey: string,
): Promise<TerminalApiResult<{ ok: boolean; released: boolean }>> {
  return askTerminalApi(
    fillPath(ApiPath.terminalVouchersRelease, { id: terminalId }),
    { body: { idempotencyKey }, idempotencyKey, patienceMs: IMMEDIATE_TIMEOUT_MS },
    (data) => ({ ok: data.ok !== false, released: data.released !== false }),
    failureWithBackendReason,
  );
}
