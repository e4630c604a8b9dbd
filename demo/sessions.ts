import { randomBytes } from "node:crypto";
import type { StaffMember } from "./staff";

/** A staff member's session, active or ended. */
export type DemoSession = {
  id: string;
  userId: string;
  terminalId: string;
  deviceId: string;
  /** ISO time. */
  loginAt: string;
  /** ISO time; absent while the session is active. */
  endedAt?: string;
  accessToken: string;
  refreshToken: string;
  /**
   * The id of a colleague whose password was entered on this device. The app then asks for the
   * colleague's PIN. If it sends the sign-in again after that, this session ends.
   */
  successorId?: string;
};

type Sessions = { sessions: DemoSession[] };

export function openSession(
  merchant: Sessions,
  staff: StaffMember,
  place: { terminalId?: string; deviceId?: string } = {},
): DemoSession {
  const session: DemoSession = {
    id: `S${merchant.sessions.length + 1}`,
    userId: staff.id,
    terminalId: place.terminalId ?? "",
    deviceId: place.deviceId ?? "",
    loginAt: new Date().toISOString(),
    accessToken: newToken(),
    refreshToken: newToken(),
  };
  merchant.sessions.push(session);
  return session;
}

/** Ends all active sessions for which `isMatch` returns true, and returns them. */
export function endSessions(
  { sessions }: Sessions,
  isMatch: (session: DemoSession) => boolean,
): DemoSession[] {
  const ended = sessions.filter((session) => !session.endedAt && isMatch(session));
  for (const session of ended) session.endedAt = new Date().toISOString();
  return ended;
}

/** Finds the active session that a request's bearer token belongs to. */
export function findSession(
  merchant: Sessions,
  headers: { authorization?: string },
): DemoSession | undefined {
  const token = /^Bearer (\S+)$/.exec(headers.authorization ?? "")?.[1];
  return merchant.sessions.find((session) => !session.endedAt && session.accessToken === token);
}

/**
 * Gives a session new tokens. A refresh token works once. Returns undefined if the token isn't
 * valid.
 */
export function renewSession(merchant: Sessions, refreshToken: string): DemoSession | undefined {
  const session = merchant.sessions.find(
    (each) => !each.endedAt && each.refreshToken === refreshToken,
  );
  return session && Object.assign(session, { accessToken: newToken(), refreshToken: newToken() });
}

const newToken = () => randomBytes(24).toString("base64url");
