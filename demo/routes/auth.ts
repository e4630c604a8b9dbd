import { readRecord, readText } from "../../src/base/reading";
import type { Terminal } from "../branches";
import type { Merchant } from "../merchant";
import { type PinHolder, recordPinAttempt } from "../pins";
import { ok, type Route, refuse } from "../route";
import { type DemoSession, endSessions, openSession, renewSession } from "../sessions";
import { findStaff, hasOwnerRole, type StaffMember, staffOf } from "../staff";
import {
  assignTerminal,
  checkTerminalPin,
  describeTerminal,
  findBranchTerminal,
  refuseIfInUse,
  type TerminalAndBranch,
} from "../terminals";

const OFFLINE_DAYS = 7;

export const authRoutes: Route[] = [
  {
    method: "POST",
    path: "api/v1/auth/terminal-login",
    handle(request, merchant) {
      const body = readRecord(request.body);
      const deviceId = readText(body.deviceId);
      const user = findStaff(merchant, readText(body.username));
      if (!user || user.password !== body.password) {
        return refuse(401, "INVALID_CREDENTIALS", "Username, email, atau password salah.");
      }
      if (!deviceId) return refuse(422, "VALIDATION_ERROR", "ID perangkat wajib diisi.");
      if (!body.terminalCode) return ok(listTerminalChoices(merchant, user));

      const branchTerminal = findBranchTerminal(merchant, readText(body.terminalCode));
      if (!branchTerminal)
        return refuse(409, "TERMINAL_NOT_FOUND", "Terminal ini sudah tidak ada.");
      const { branch, terminal } = branchTerminal;
      if (!user.branchIds.includes(branch.id)) {
        return refuse(403, "BRANCH_NOT_ALLOWED", "Akun ini tidak terdaftar di cabang itu.");
      }
      if (terminal.deviceId !== deviceId) {
        // The device isn't bound to this terminal yet, so it needs the terminal's PIN. Without one,
        // the answer says that another device uses the terminal, or that the PIN is missing.
        const inUseRefusal = body.terminalPin
          ? undefined
          : refuseIfInUse(branchTerminal, merchant, deviceId);
        const refusal = inUseRefusal ?? checkTerminalPin(branchTerminal, body.terminalPin);
        if (refusal) return refusal;
      }

      // If a colleague is still signed in on this device, the request has the colleague's token. A
      // password alone doesn't end the colleague's session: the app asks for the staff PIN, then
      // sends the same request again.
      const colleagueSession = request.session?.userId === user.id ? undefined : request.session;
      if (colleagueSession && colleagueSession.successorId !== user.id) {
        colleagueSession.successorId = user.id;
        return ok({ credentialOk: true, requiresPin: true });
      }
      const kickedUserId = assignTerminal(merchant, terminal, deviceId) || colleagueSession?.userId;
      const session = openSession(merchant, user, { terminalId: terminal.id, deviceId });
      return ok({
        ...describeSession(session, user, branchTerminal, merchant.type),
        ...(kickedUserId ? { tookOver: { kickedUserId } } : {}),
      });
    },
  },
  {
    method: "POST",
    path: "api/v1/auth/terminal-refresh",
    handle({ body }, merchant) {
      const session = renewSession(merchant, readText(readRecord(body).refreshToken));
      if (!session) return refuse(401, "REFRESH_TOKEN_INVALID", "Sesi berakhir, masuk lagi.");
      return ok({ accessToken: session.accessToken, refreshToken: session.refreshToken });
    },
  },
  {
    method: "POST",
    path: "api/v1/auth/terminal-logout",
    // A device also reports a sign-out that happened offline, when it has no token any more.
    handle(request, merchant) {
      const { deviceId, userId, sessionId } = readRecord(request.body);
      endSessions(
        merchant,
        (session) =>
          (session === request.session || session.deviceId === deviceId) &&
          (!userId || session.userId === userId) &&
          (!sessionId || session.id === sessionId),
      );
      const terminals = merchant.branches.flatMap((branch) => branch.terminals);
      const deviceStillBound = terminals.some((terminal) => terminal.deviceId === deviceId);
      return ok({ loggedOut: true, deviceStillBound });
    },
  },
  {
    method: "POST",
    path: "auth/supervisor-approve",
    // The request has no token. The terminal's code says which branch's owners can approve.
    handle({ headers, body }, merchant) {
      const branchTerminal = findBranchTerminal(merchant, readText(headers["x-terminal-code"]));
      if (!branchTerminal) return refuse(404, "TERMINAL_NOT_FOUND", "Terminal tidak ditemukan.");
      const pin = readText(readRecord(body).pin);
      const owner = staffOf(merchant, branchTerminal.branch).find(
        (each) => hasOwnerRole(each) && each.pin === pin,
      );
      if (
        recordPinAttempt(approvalsAt(branchTerminal.terminal), owner !== undefined) === "locked"
      ) {
        return refuse(423, "SUPERVISOR_PIN_LOCKED", "Terlalu banyak percobaan.");
      }
      return ok(
        owner
          ? { approved: true, approver: owner.name, approverId: owner.id }
          : { approved: false },
      );
    },
  },
];

const approvals = new WeakMap<Terminal, PinHolder>();

/**
 * The record of wrong approval PINs at a terminal. They are counted for the terminal, because the
 * request doesn't say whose PIN it is.
 */
function approvalsAt(terminal: Terminal): PinHolder {
  const attempts = approvals.get(terminal) ?? { pin: "" };
  approvals.set(terminal, attempts);
  return attempts;
}

/** The terminals from which a user can choose on a device that isn't bound to any. */
function listTerminalChoices({ branches }: Merchant, { branchIds }: StaffMember) {
  const offered = branches.filter(({ id }) => branchIds.includes(id));
  return {
    stage: "pick-terminal",
    branches: offered.map(({ id, name }) => ({ id, name })),
    terminals: offered.flatMap((branch) =>
      branch.terminals.map((terminal) => ({
        ...describeTerminal({ branch, terminal }),
        merchantId: branch.id,
      })),
    ),
  };
}

function describeSession(
  { id, terminalId, accessToken, refreshToken }: DemoSession,
  { id: userId, name, role, username }: StaffMember,
  { branch, terminal }: TerminalAndBranch,
  merchantType: string,
) {
  const expiresAt = new Date(Date.now() + OFFLINE_DAYS * 86_400_000).toISOString();
  return {
    sessionId: id,
    userId,
    username,
    name,
    role,
    merchantType,
    authToken: accessToken,
    refreshToken,
    // The app uses the first branch as the session's.
    branches: [{ id: branch.id, name: branch.name }],
    terminal: describeTerminal({ branch, terminal }),
    tag: terminal.tag,
    grant: { terminalId, expiresAt },
    policy: { max_offline_grant_days: OFFLINE_DAYS },
  };
}
