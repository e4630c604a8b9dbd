/**
 * Calls the older routes for terminals, PINs, app versions, deliveries and members. On a device
 * without a server these functions reject, except for `updatePinOnServer`, `fetchPosVersion`,
 * `deliveryApi` and `memberErpApi`.
 */

import { type JsonRecord, readRecord, readText, readWhole } from "../../base/reading";
import { IMMEDIATE_TIMEOUT_MS } from "../../base/withTimeout";
import { getTerminal } from "../../session/binding";
import { getDeviceId } from "../../session/device/deviceId";
import { hasSucceeded, unwrap } from "./answers";
import { type ApiResult, apiFetchWithTimeout } from "./apiFetch";
import { ApiPath } from "./apiPath";
import { askOlderRoute, type OlderRouteAnswer } from "./olderRequest";

export type TerminalCheck = {
  valid: boolean;
  branchId: string;
  branchName: string;
  fromDummy: boolean;
};

export async function validateTerminal(terminalCode: string): Promise<TerminalCheck> {
  const body = { terminalCode, deviceID: await getDeviceId() };
  const { data, fromDummy } = await askOlderRoute(ApiPath.validateTerminal, body);
  return {
    valid: data.valid === true,
    branchId: readText(data.branchId),
    branchName: readText(data.branchName),
    fromDummy,
  };
}

type BranchStatus = {
  status: string;
  branchId: string;
  branchName: string;
  fromDummy: boolean;
};

export async function checkBranch(branchId: string): Promise<BranchStatus> {
  const { data, fromDummy } = await askOlderRoute(ApiPath.checkBranch, { branchId });
  return {
    status: readText(data.status),
    branchId: readText(data.branchId) || branchId,
    branchName: readText(data.branchName),
    fromDummy,
  };
}

type ServerAck = { ok: boolean; fromDummy: boolean };

const toAck = ({ data, fromDummy }: OlderRouteAnswer): ServerAck => ({
  ok: data.ok === true,
  fromDummy,
});

export async function createPinOnServer(userId: string, pin: string): Promise<ServerAck> {
  const deviceID = await getDeviceId();
  return toAck(await askOlderRoute(ApiPath.createPin, { userId, pin, deviceID }));
}

export async function updatePinOnServer(
  userId: string,
  oldPin: string,
  newPin: string,
): Promise<ServerAck> {
  const body = { userId, oldPin, newPin, deviceID: await getDeviceId() };
  const { ok, data, fromDummy } = await apiFetchWithTimeout("qel/employee/update-pin", {
    body,
    patienceMs: IMMEDIATE_TIMEOUT_MS,
  });
  // A refusal always gives `ok: false`, whatever its data say.
  return toAck({ data: hasSucceeded(ok, data) ? readRecord(unwrap(data).data) : {}, fromDummy });
}

/** Reports the status of the device's terminal, such as "verified", to the backend. */
export async function notifyTerminalVerification(status: string): Promise<ServerAck> {
  const { terminalCode, branchId } = getTerminal();
  const body = { terminalCode, branchId, deviceID: await getDeviceId(), status };
  return toAck(await askOlderRoute(ApiPath.terminalVerifyNotify, body));
}

/** Build numbers of the app. `minVersion`: the oldest build that the backend supports. */
type PosVersionInfo = { minVersion: number; latestVersion: number; fromDummy: boolean };

/**
 * Fetches the oldest and the newest build number of the app. Never rejects. Without a usable
 * answer, the numbers are those of the built-in example, or 0.
 */
export async function fetchPosVersion(): Promise<PosVersionInfo> {
  const { branchId, terminalCode } = getTerminal();
  const body = { branchId, terminalId: terminalCode, platform: "android" };
  const { data, fromDummy } = await askOlderRoute(ApiPath.pullPosVersion, body).catch(
    (): OlderRouteAnswer => ({ data: {}, fromDummy: true }),
  );
  return {
    minVersion: readWhole(data.minVersion),
    latestVersion: readWhole(data.latestVersion),
    fromDummy,
  };
}

const DELIVERY_PATHS = {
  approve: ApiPath.deliveryApprove,
  "create-booking": ApiPath.deliveryCreateBooking,
  "finish-by-outlet": ApiPath.deliveryFinishByOutlet,
  "push-data": ApiPath.deliveryPushData,
  "schedule-order": ApiPath.deliveryScheduleOrder,
  "search-ongoing": ApiPath.deliverySearchOngoing,
  "search-outstanding": ApiPath.deliverySearchOutstanding,
} as const;

export function deliveryApi(op: keyof typeof DELIVERY_PATHS, body: JsonRecord): Promise<ApiResult> {
  return apiFetchWithTimeout(DELIVERY_PATHS[op], { body, patienceMs: IMMEDIATE_TIMEOUT_MS });
}

const MEMBER_PATHS = {
  "balance-deposit": ApiPath.memberErpBalance,
  deposit: ApiPath.memberErpDeposit,
  sales: ApiPath.memberErpSales,
} as const;

export function memberErpApi(op: keyof typeof MEMBER_PATHS, body: JsonRecord): Promise<ApiResult> {
  return apiFetchWithTimeout(MEMBER_PATHS[op], { body, patienceMs: IMMEDIATE_TIMEOUT_MS });
}
