/** Signs staff in and out on a terminal of the backend. */

import { type JsonRecord, readRecord } from "../../base/reading";
import { IMMEDIATE_TIMEOUT_MS } from "../../base/withTimeout";
import { getDeviceId } from "../../session/device/deviceId";
import { pinVersionOf } from "../../session/grantStore";
import type { TimedRequestOptions } from "./apiFetch";
import { ApiPath, fillPath } from "./apiPath";
import type { QueryParams } from "./httpRequests";
import { askTerminalApi, failureWithReason, type TerminalApiResult } from "./terminalApi";

/**
 * Sends a sign-in to the backend, and returns the data of the answer unchanged. Stores no session
 * on this device.
 */
export function staffLogin(body: Readonly<JsonRecord>): Promise<TerminalApiResult<JsonRecord>> {
  return askTerminalApi(ApiPath.staffLogin, { body }, (data) => data);
}

type StaffPinAnswer = {
  /** Missing if the backend accepted the request without saying whether the PIN is right. */
  verified?: boolean;
  /** The version number of the user's PIN in the backend; 0 if unknown. */
  pinVersion: number;
};

/**
 * Asks the backend whether a user may sign in with this PIN: their own, or that of an owner. The
 * answer doesn't tell whose PIN it is. `token`: the user's access token, if they aren't signed in
 * yet.
 */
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
    failureWithReason,
  );
}

/** What a terminal still needs before it can sell, and what is already open. */
type TerminalReadiness = {
  needsShift: boolean;
  needsCash: boolean;
  shiftOpen: boolean;
  cashOpen: boolean;
  /** Whether the terminal's user could sign in without the backend. */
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
 * Ends a session in the backend, even one that this device has already deleted. `token`: the access
 * token of that session. The request is cancelled after 8 seconds, because a late one could end the
 * user's next session.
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

/** Signs out the terminal's user in the backend. The device stays bound to the terminal. */
export function terminalLogout(
  deviceId: string,
): Promise<TerminalApiResult<{ loggedOut: boolean; deviceStillBound: boolean }>> {
  return askTerminalApi(ApiPath.terminalLogout, { body: { deviceId } }, (data) => ({
    loggedOut: data.loggedOut !== false,
    deviceStillBound: data.deviceStillBound === true,
  }));
}
