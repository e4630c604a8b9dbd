import { type JsonRecord, readRecord, readText } from "../src/base/reading";
import type { Branch } from "./branches";
import { type DemoCashSession, updateShiftFlags } from "./cashRegister";
import type { Merchant } from "./merchant";
import { findStoredAnswer, storeAnswer } from "./orderRequest";
import { type Answer, type Route, refuse } from "./route";
import type { StaffMember } from "./staff";
import { findBranchTerminal } from "./terminals";

/**
 * Who sends a request, and from where. `terminalId` is empty if the request names no known
 * terminal.
 */
type Requester = { user: StaffMember; branch: Branch; terminalId: string };

/**
 * Makes a route handler that gets the user, branch and terminal from which a request comes. Staff
 * of other branches are refused. If an accepted request is repeated with the same idempotency key,
 * it gets the first answer again.
 */
export function createTillHandler(
  handle: (requester: Requester, body: JsonRecord, merchant: Merchant) => Answer,
): Route["handle"] {
  return (request, merchant) => {
    const { headers, query, session } = request;
    const earlier = findStoredAnswer(merchant.cashRegister, request);
    if (earlier) return earlier;

    const body = request.method === "GET" ? query : readRecord(request.body);
    const sentTerminalId = readText(body.terminalId);
    const branchTerminal = findBranchTerminal(
      merchant,
      sentTerminalId || readText(headers["x-terminal-code"]),
    );
    if (sentTerminalId && !branchTerminal)
      return refuse(404, "TERMINAL_NOT_FOUND", "Terminal tidak ditemukan.");
    const branchId = readText(headers["x-branch-id"] ?? query.branchId);
    const branch = branchTerminal?.branch ?? merchant.branches.find(({ id }) => id === branchId);
    const user = merchant.staff.find(({ id }) => id === session?.userId);
    if (!branch || !user?.branchIds.includes(branch.id)) {
      return refuse(403, "BRANCH_NOT_ALLOWED", "Akun ini tidak terdaftar di cabang itu.");
    }
    const answer = handle(
      { user, branch, terminalId: branchTerminal?.terminal.id ?? "" },
      body,
      merchant,
    );
    updateShiftFlags(merchant);
    return storeAnswer(merchant.cashRegister, request, answer);
  };
}

/**
 * Makes a route handler for requests about one cash session. Does the same as `createTillHandler`,
 * and also finds the cash session whose id is in the request's address.
 */
export function createCashSessionHandler(
  handle: (
    session: DemoCashSession,
    requester: Requester,
    body: JsonRecord,
    merchant: Merchant,
  ) => Answer,
): Route["handle"] {
  return (request, merchant) =>
    createTillHandler((requester, body) => {
      const session = merchant.cashRegister.sessions.find(
        ({ id, branchId }) =>
          String(id) === request.params.sessionId && branchId === requester.branch.id,
      );
      if (!session) return refuse(404, "CASH_SESSION_NOT_FOUND", "Sesi kas tidak ditemukan.");
      return handle(session, requester, body, merchant);
    })(request, merchant);
}
