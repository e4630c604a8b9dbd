import { randomBytes } from "node:crypto";
import type { StaffMember } from "./staff";

/** A staff member who is signed in on a terminal. */
export type DemoSession = {
  id: string;
  userId: string;
  terminalId: string;
  deviceId: string;
  /** ISO time. */
  loginAt: string;
  /** ISO time; absent while the session is in force. */
  endedAt?: string;
  accessToken: string;
  refreshToken: string;
  /** A colleague who knows that signing in on this device will end the session. */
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

/** Ends those that the question fits, and gives them back. */
export function endSessions(
  { sessions }: Sessions,
  isMeant: (session: DemoSession) => boolean,
): DemoSession[] {
  const ended = sessions.filter((session) => !session.endedAt && isMeant(session));
  for (const session of ended) session.endedAt = new Date().toISOString();
  return ended;
}

/** The session in force that a request's bearer token belongs to. */
export function findSession(
  merchant: Sessions,
  headers: { authorization?: string },
): DemoSession | undefined {
  const token = /^Bearer (\S+)$/.exec(headers.authorization ?? "")?.[1];
  return merchant.sessions.find((session) => !session.endedAt && session.accessToken === token);
}

/** New tokens for a refresh token, which is good for one renewal. */
export function renewSession(merchant: Sessions, refreshToken: string): DemoSession | undefined {
  const session = merchant.sessions.find(
    (each) => !each.endedAt && each.refreshToken === refreshToken,
  );
  return session && Object.assign(session, { accessToken: newToken(), refreshToken: newToken() });
}

const newToken = () => randomBytes(24).toString("base64url");
