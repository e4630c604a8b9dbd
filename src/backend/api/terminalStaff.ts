/** Staff who come to a terminal, and leave it. */

import { type JsonRecord, readRecord } from "../../base/reading";
import { IMMEDIATE_TIMEOUT_MS } from "../../base/withTimeout";
import { getDeviceId } from "../../session/device/deviceId";
import { pinVersionOf } from "../../session/grantStore";
import type { TimedRequestOptions } from "./apiFetch";
import { ApiPath, fillPath } from "./apiPath";
import { askTerminalApi, refusal, type TerminalApiResult } from "./terminalApi";
import type { QueryParams } from "./verbs";

/** Posts the sign-in as it is given, and gives the answer as it came. */
export function staffLogin(body: Readonly<JsonRecord>): Promise<TerminalApiResult<JsonRecord>> {
  return askTerminalApi(ApiPath.staffLogin, { body }, (data) => data);
}

type StaffPinAnswer = {
  /** Absent when the backend accepts the request and says no more. */
  verified?: boolean;
  /** The backend's count of the user's PINs. */
  pinVersion: number;
};

/** `token`: of the user whose PIN it is, when they aren't signed in yet. */
export function pinVerifyTerminalPin(
  terminalId: string,
  pin: string,
  { token, patienceMs }: Pick<TimedRequestOptions, "token" | "patienceMs"> = {},
): Promise<TerminalApiResult<StaffPinAnswer>> {
  return askTerminalApi(
    fillPath(ApiPath.terminalPinVerify, { id: terminalId }),
    { body: { pin }, token, patienceMs },
    (data) => ({
      ...("verified" in data && { verified: data.verified === true }),
      pinVersion: pinVersionOf(data.pinVersion),
    }),
    refusal,
  );
}

/** What a terminal lacks before it may sell, and what it has. */
type TerminalReadiness = {
  needsShift: boolean;
  needsCash: boolean;
  shiftOpen: boolean;
  cashOpen: boolean;
  /** Whether its user could sign in without the backend. */
  grantValid: boolean;
};

export function fetchTerminalReadiness(
  terminalId: string,
  { patienceMs, ...options }: { deviceId?: string; patienceMs?: number } = {},
): Promise<TerminalApiResult<TerminalReadiness>> {
  const path = fillPath(ApiPath.terminalReadiness, { id: terminalId });
  const deviceId = options.deviceId?.trim();
  const params: QueryParams = deviceId ? { deviceId } : {};
  return askTerminalApi(path, { method: "GET", params, patienceMs }, (data) => ({
    needsShift: data.needsShift === true,
    needsCash: data.needsCash === true,
    shiftOpen: readRecord(data.shift).open === true,
    cashOpen: readRecord(data.cash).open === true,
    grantValid: readRecord(data.grant).valid === true,
  }));
}

/**
 * Ends a session at the backend, also one that this device has forgotten already. `token`: of that session. It
 * is given up soon: one that arrives late could end the user's next session.
 */
export async function logoutRevoke(
  request: { sessionId?: string; userId?: string; deviceId?: string },
  { token }: { token?: string } = {},
): Promise<TerminalApiResult<{ revoked: true }>> {
  const deviceId = request.deviceId?.trim() || (await getDeviceId());
  return askTerminalApi(
    ApiPath.authLogout,
    { body: { ...request, deviceId }, token, patienceMs: IMMEDIATE_TIMEOUT_MS },
    () => ({ revoked: true }),
  );
}

/** Signs out whoever is here; the device stays the terminal that it is. */
export function terminalLogout(
  deviceId: string,
): Promise<TerminalApiResult<{ loggedOut: boolean; deviceStillBound: boolean }>> {
  return askTerminalApi(ApiPath.terminalLogout, { body: { deviceId } }, (data) => ({
    loggedOut: data.loggedOut !== false,
    deviceStillBound: data.deviceStillBound === true,
  }));
}
