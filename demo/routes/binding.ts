/*
 * Handles the requests by which a device proves a terminal's PIN, takes the terminal, gives it up
 * or reads its details with a QR ticket. Both ways of taking a terminal join their steps with ??,
 * so the first check that returns an answer ends the chain, and bindTerminal runs only if the
 * checks return nothing. Both ways of giving it up go through unbindTerminal. The QR ticket is
 * kept on the terminal itself, so it must be issued before it is consumed, and a new one replaces
 * the last.
 */
import { randomBytes } from "node:crypto";
import { type JsonRecord, readText } from "../../src/base/reading";
import type { Merchant } from "../merchant";
import { currentPinVersionOf, recordPinAttempt } from "../pins";
import { type Answer, ok, type Route, refuse } from "../route";
import { endSessions } from "../sessions";
import {
  assignTerminal,
  checkTerminalPin,
  createStaffHandler,
  createTerminalHandler,
  describeTerminal,
  refuseIfInUse,
  type TerminalAndBranch,
} from "../terminals";

const QR_SECONDS = 60;

/**
 * The routes that bind a device to a terminal and release it. Only issuing a QR code needs a
 * signed-in user.
 */
export const bindingRoutes: Route[] = [
  {
    method: "POST",
    path: "api/v1/terminals/{id}/validate-pin",
    handle: createTerminalHandler(({ terminal }, { pin }) =>
      ok({
        valid: recordPinAttempt(terminal, terminal.pin !== "" && pin === terminal.pin) === "right",
      }),
    ),
  },
  {
    method: "POST",
    path: "api/v1/terminals/{id}/bind",
    handle: createTerminalHandler(
      (branchTerminal, body, merchant) =>
        checkTerminalPin(branchTerminal, body.pin) ??
        refuseIfInUse(branchTerminal, merchant, readText(body.deviceId)) ??
        bindTerminal(branchTerminal, body, merchant),
    ),
  },
  {
    method: "POST",
    path: "api/v1/terminals/{id}/claim",
    handle: createTerminalHandler(
      (branchTerminal, body, merchant) =>
        checkTerminalPin(branchTerminal, body.pin) ?? bindTerminal(branchTerminal, body, merchant),
    ),
  },
  // A device that leaves its branch sends both of these requests. If another device has taken over
  // its terminal by then, that one keeps the terminal.
  {
    method: "POST",
    path: "api/v1/terminals/{id}/unbind",
    handle: createTerminalHandler(({ terminal }, { deviceId }, merchant, { session }) => {
      // The device id in the body goes first, and the session's device id is only the fallback.
      unbindTerminal({ terminal }, readText(deviceId ?? session?.deviceId), merchant);
      return ok({ terminalId: terminal.id, bound: false });
    }),
  },
  {
    method: "POST",
    path: "api/v1/terminals/{id}/release",
    handle: createTerminalHandler(({ terminal }, { deviceId }, merchant) => {
      unbindTerminal({ terminal }, readText(deviceId), merchant);
      return ok({ released: true });
    }),
  },
  {
    method: "POST",
    path: "api/v1/terminals/{id}/qr-issue",
    ...createStaffHandler(({ terminal }) => {
      const expiresAt = new Date(Date.now() + QR_SECONDS * 1000).toISOString();
      // 24 random bytes give a token of 32 characters without padding.
      terminal.qrTicket = { token: randomBytes(24).toString("base64url"), expiresAt };
      return ok({ qrToken: terminal.qrTicket.token, expiresAt, ttlSeconds: QR_SECONDS });
    }),
  },
  {
    method: "POST",
    path: "api/v1/terminals/{id}/qr-consume",
    handle: createTerminalHandler(({ branch, terminal }, { qrToken }) => {
      // Without a ticket, token is undefined and the first test below refuses, so the empty
      // default of expiresAt is never parsed.
      const { token, expiresAt = "" } = terminal.qrTicket ?? {};
      if (!token || token !== qrToken || new Date(expiresAt).getTime() < Date.now()) {
        return refuse(410, "QR_TOKEN_EXPIRED", "Kode QR sudah tidak berlaku.");
      }
      // Clearing the ticket makes it good for one use: a second request with the same token gets
      // the 410 above.
      terminal.qrTicket = undefined;
      return ok({
        terminalId: terminal.id,
        terminalCode: terminal.code,
        merchantId: branch.id,
        pinVersion: currentPinVersionOf(terminal),
      });
    }),
  },
];

function bindTerminal(
  branchTerminal: TerminalAndBranch,
  { deviceId }: JsonRecord,
  merchant: Merchant,
): Answer {
  if (!deviceId) return refuse(422, "VALIDATION_ERROR", "ID perangkat wajib diisi.");
  // The terminal is assigned before it is described, so that the answer is built from its state
  // after the change.
  const kickedUserId = assignTerminal(merchant, branchTerminal.terminal, readText(deviceId));
  const terminal = describeTerminal(branchTerminal);
  const { tag, pairedKasirId, pairedViewId } = terminal;
  return ok({ bound: true, kickedUserId, tag, pairedKasirId, pairedViewId, terminal });
}

function unbindTerminal(
  { terminal }: Pick<TerminalAndBranch, "terminal">,
  deviceId: string,
  merchant: Merchant,
): void {
  // Only the device that holds the terminal gets past this line. For a terminal bound to B, a
  // request from A changes nothing.
  if (deviceId === "" || terminal.deviceId !== deviceId) return;
  terminal.deviceId = undefined;
  // Both ids must match, so this device's sessions at other terminals go on.
  endSessions(
    merchant,
    (session) => session.terminalId === terminal.id && session.deviceId === deviceId,
  );
}
