import { type JsonRecord, readRecord, readText } from "../src/base/reading";
import { type Branch, inBranchLanguage, type Terminal } from "./branches";
import type { Merchant } from "./merchant";
import { recordPinAttempt } from "./pins";
import { type Answer, type Route, type RouteRequest, refuse } from "./route";
import { endSessions } from "./sessions";
import type { StaffMember } from "./staff";

export type TerminalAndBranch = { branch: Branch; terminal: Terminal };

export function findBranchTerminal(
  { branches }: Merchant,
  idOrCode: string,
): TerminalAndBranch | undefined {
  return branches
    .flatMap((branch) => branch.terminals.map((terminal) => ({ branch, terminal })))
    .find(({ terminal }) => terminal.id === idOrCode || terminal.code === idOrCode);
}

type TerminalHandler<Request> = (
  branchTerminal: TerminalAndBranch,
  body: JsonRecord,
  merchant: Merchant,
  request: Request,
) => Answer;

/**
 * Makes a route handler that gets the terminal in the request's address. The request needs no
 * signed-in user.
 */
export function createTerminalHandler(handle: TerminalHandler<RouteRequest>): Route["handle"] {
  return (request, merchant) => {
    const branchTerminal = findBranchTerminal(merchant, request.params.id ?? "");
    if (!branchTerminal) return refuse(404, "TERMINAL_NOT_FOUND", "Terminal tidak ditemukan.");
    return handle(branchTerminal, readRecord(request.body), merchant, request);
  };
}

/**
 * Does the same as `createTerminalHandler`, but only signed-in staff of the terminal's branch can
 * use the route.
 */
export function createStaffHandler(
  handle: TerminalHandler<RouteRequest & { user: StaffMember }>,
): Pick<Route, "signedIn" | "handle"> {
  return {
    signedIn: true,
    handle: createTerminalHandler((branchTerminal, body, merchant, request) => {
      const user = merchant.staff.find(({ id }) => id === request.session?.userId);
      if (!user?.branchIds.includes(branchTerminal.branch.id)) {
        return refuse(403, "BRANCH_NOT_ALLOWED", "Akun ini tidak terdaftar di cabang itu.");
      }
      return handle(branchTerminal, body, merchant, { ...request, user });
    }),
  };
}

/** The terminal's data that anybody may read. The PIN isn't among them. */
export function describeTerminal({ branch, terminal }: TerminalAndBranch) {
  const { id, code, name, tag, pin, pairedKasirId } = terminal;
  return {
    terminalId: id,
    terminalCode: code,
    name,
    tag,
    pinSet: pin !== "",
    pairedKasirId: pairedKasirId ?? null,
    pairedViewId: branch.terminals.find((other) => other.pairedKasirId === id)?.id ?? null,
    verified: true,
  };
}

/**
 * Binds a terminal to a device. Ends their former bindings, and all sessions at this terminal or on
 * this device. Returns the id of the user whose session was on another device; empty if there was
 * none.
 */
export function assignTerminal(merchant: Merchant, terminal: Terminal, deviceId: string): string {
  const formerDevice = terminal.deviceId;
  for (const { terminals } of merchant.branches) {
    for (const each of terminals) if (each.deviceId === deviceId) each.deviceId = undefined;
  }
  terminal.deviceId = deviceId;
  const kickedUserId =
    endSessions(
      merchant,
      (session) => session.terminalId === terminal.id || session.deviceId === deviceId,
    ).find((session) => session.deviceId !== deviceId)?.userId ?? "";
  // Sent even if no session was ended: an offline user, of whom the backend doesn't know, may be
  // signed in on the other device.
  if (kickedUserId || (formerDevice && formerDevice !== deviceId)) {
    merchant.events.publish({
      type: "TERMINAL_TAKEOVER",
      terminalId: terminal.id,
      payload: { kicked: true, kickedUserId, terminalId: terminal.id },
    });
  }
  return kickedUserId;
}

/**
 * Checks a terminal's PIN. Returns a refusal if the typed PIN is missing, wrong or locked, or if
 * the terminal has no PIN yet.
 */
export function checkTerminalPin(
  { branch, terminal }: TerminalAndBranch,
  typedPin: unknown,
): Answer | undefined {
  const pin = readText(typedPin);
  // The error code matters: the app takes a 401 with most other codes for an expired token.
  const refusePin = (indonesian: string, english: string) =>
    refuse(401, "PIN_REQUIRED", inBranchLanguage(branch, indonesian, english));
  if (!terminal.pin) {
    return refusePin(
      "Terminal ini belum punya PIN. Minta owner mengaturnya.",
      "This terminal has no PIN yet. Ask the owner to set one.",
    );
  }
  if (!pin) return refusePin("Masukkan PIN terminal.", "Enter the terminal PIN.");
  switch (recordPinAttempt(terminal, pin === terminal.pin)) {
    case "right":
      return undefined;
    case "wrong":
      return refusePin("PIN terminal salah.", "Wrong terminal PIN.");
    case "locked":
      return refuse(423, "PIN_LOCKED", tooManyTriesMessage(branch));
  }
}

export const tooManyTriesMessage = (branch: Branch) =>
  inBranchLanguage(
    branch,
    "Terlalu banyak PIN salah. Coba lagi dalam satu menit.",
    "Too many wrong PINs. Try again in a minute.",
  );

/** Returns a refusal if another device is bound to this terminal. */
export function refuseIfInUse(
  { branch, terminal }: TerminalAndBranch,
  { sessions, staff }: Merchant,
  deviceId: string,
): Answer | undefined {
  if (!terminal.deviceId || terminal.deviceId === deviceId) return undefined;
  const occupant = sessions.find((each) => !each.endedAt && each.terminalId === terminal.id);
  const name = staff.find(({ id }) => id === occupant?.userId)?.name;
  const message = name
    ? inBranchLanguage(
        branch,
        `${name} sedang memakai terminal ini di perangkat lain. Mengambil alih terminal akan mengakhiri sesinya.`,
        `${name} is using this terminal on another device. Taking it over ends their session.`,
      )
    : inBranchLanguage(
        branch,
        "Terminal ini terikat ke perangkat lain. Ambil alih untuk memakainya di sini.",
        "This terminal is bound to another device. Take it over to use it here.",
      );
  return refuse(409, "TERMINAL_IN_USE", message);
}
