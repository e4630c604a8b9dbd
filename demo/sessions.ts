import { randomBytes } from "node:crypto";
import type { Merchant, StaffMember } from "./merchant";

/** A staff member who is signed in on a terminal. */
export type DemoSession = {
  id: string;
  userId: string;
  terminalId: string;
  deviceId: string;
  /** ISO time. */
  loginAt: string;
  accessToken: string;
  refreshToken: string;
};

export function openSession(
  merchant: Merchant,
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

/** The session that a request's bearer token belongs to. */
export function findSession(
  merchant: Merchant,
  headers: { authorization?: string },
): DemoSession | undefined {
  const token = /^Bearer (\S+)$/.exec(headers.authorization ?? "")?.[1];
  return merchant.sessions.find((session) => session.accessToken === token);
}

/** New tokens for a refresh token, which is good for one renewal. */
export function renewSession(merchant: Merchant, refreshToken: string): DemoSession | undefined {
  const session = merchant.sessions.find((each) => each.refreshToken === refreshToken);
  return session && Object.assign(session, { accessToken: newToken(), refreshToken: newToken() });
}

const newToken = () => randomBytes(24).toString("base64url");
