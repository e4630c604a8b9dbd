import {
  firstNonNull,
  isDecimalId,
  type JsonRecord,
  readList,
  readRecord,
  readText,
} from "../../base/reading";
import { TERMINAL_TAGS, type TerminalTag } from "../../session/device/terminalTag";
import { getSessionToken } from "../../session/session";
import { isDone, unwrap } from "./answers";
import { fillPath } from "./apiPath";
import { type ContractResponse, getContract, postContract } from "./contractRequest";
import { type BranchInfo, listIn, readBranch } from "./terminalApi";
import { judgeOutsider } from "./verdict";

/** How a device that may belong to no branch yet speaks with the terminal routes. */

export { getDeviceId as getContractDeviceId } from "../../session/device/deviceId";
export * from "./contractGrant";
export { contractBase, isContractConfigured, terminalEventsUrl } from "./contractRequest";

export type ContractTerminal = {
  terminalId: string;
  terminalCode: string;
  name: string;
  tag: TerminalTag | "";
  pinSet: boolean;
  /** On a customer display: the cashier terminal that it follows. */
  pairedKasirId: string;
};

/** Here the tag has to be written exactly as it is. */
export function isTerminalTag(value: unknown): value is TerminalTag {
  return TERMINAL_TAGS.some((tag) => tag === value);
}

export async function fetchBranches(): Promise<{
  ok: boolean;
  offline: boolean;
  branches: BranchInfo[];
}> {
  const { list, ...outcome } = await fetchList("/branches", "branches");
  return { ...outcome, branches: list.map(readBranch).filter(({ id }) => id !== "") };
}

export async function fetchTerminals(
  branchId: string,
): Promise<{ ok: boolean; offline: boolean; terminals: ContractTerminal[] }> {
  const path = fillPath("/branches/{id}/terminals", { id: branchId });
  const { list, ...outcome } = await fetchList(path, "terminals");
  return { ...outcome, terminals: list.map(readTerminal) };
}

async function fetchList(path: string, member: string) {
  const { ok, offline, data } = await getContract(path);
  const list = isDone(ok, data) ? listIn(unwrap(data).data, member) : undefined;
  return { ok: Array.isArray(list), offline, list: readList(list) };
}

function readTerminal(entry: unknown): ContractTerminal {
  const terminal = readRecord(entry);
  return {
    terminalId: readText(firstNonNull(terminal, "terminalId", "id")),
    terminalCode: readText(firstNonNull(terminal, "terminalCode", "code")),
    name: readText(terminal.name),
    tag: readTag(terminal.tag),
    pinSet: terminal.pinSet === true,
    pairedKasirId: readText(firstNonNull(terminal, "pairedKasirId", "pairedKasir")),
  };
}

function readTag(value: unknown): TerminalTag | "" {
  return isTerminalTag(value) ? value : "";
}

/** `data` is null when the request failed or its answer was empty. */
type ContractResult<T> = Omit<ContractResponse, "data"> & { data: T | null };

async function ask<T>(
  path: string,
  body: unknown,
  read: (data: JsonRecord) => T,
): Promise<ContractResult<T>> {
  const answer = await postContract(path, body);
  const verdict = judgeOutsider(answer);
  return verdict.is === "taken" && answer.data !== null
    ? { ...answer, data: read(readRecord(verdict.data)) }
    : { ...answer, ok: false, status: verdict.status, data: null };
}

type ContractLogin = {
  userId: string;
  role: string;
  branches: BranchInfo[];
  terminals: ContractTerminal[];
  tag: TerminalTag | "";
  authKey: string;
  grantExpiresAt: string;
  sessionId: string;
  authToken: string;
  /** Whoever lost their place to this sign-in. */
  tookOverKickedUserId: string;
  pinRequired: boolean;
  terminalPinVerified: boolean;
};

export function terminalLogin(body: Readonly<JsonRecord>): Promise<ContractResult<ContractLogin>> {
  return ask("/auth/terminal-login", body, (data) => ({
    userId: readText(data.userId),
    role: readText(data.role),
    branches: readList(data.branches).map(readBranch),
    terminals: readList(data.terminals).map(readTerminal),
    tag: readTag(data.tag),
    authKey: readText(data.authKey),
    grantExpiresAt: readText(readRecord(data.grant).expiresAt),
    sessionId: readText(firstNonNull(data, "sessionId", "session_id")),
    authToken: readText(firstNonNull(data, "authToken", "token", "authKey")),
    tookOverKickedUserId: readText(readRecord(data.tookOver).kickedUserId ?? data.kickedUserId),
    pinRequired: data.pinRequired === true,
    terminalPinVerified: data.terminalPinVerified === true,
  }));
}

export function validateTerminalPin(
  terminalId: string,
  pin: string,
  userId?: string,
): Promise<ContractResponse> {
  const path = fillPath("/terminals/{id}/validate-pin", { id: terminalId });
  return postContract(path, { pin, ...(userId && { userId }) });
}

type ContractBound = { bound: boolean; kickedUserId: string };

/** Makes the device a terminal that no other device holds. */
export function bindTerminal(
  terminalId: string,
  pin: string,
  deviceId: string,
): Promise<ContractResult<ContractBound>> {
  const path = fillPath("/terminals/{id}/bind", { id: terminalId });
  return ask(path, { pin, deviceId }, ({ bound, kickedUserId }) => ({
    bound: bound === true,
    kickedUserId: readText(kickedUserId),
  }));
}

/** Takes a terminal from the device that holds it. */
export function claimTerminal(
  terminalId: string,
  deviceId: string,
  pin?: string,
): Promise<ContractResult<ContractBound>> {
  const path = fillPath("/terminals/{id}/claim", { id: terminalId });
  return ask(path, { deviceId, ...(pin && { pin }) }, ({ bound, kickedUserId }) => ({
    bound: bound !== false,
    kickedUserId: readText(kickedUserId),
  }));
}

export async function requestPinReset(request: {
  userIdOrUsername: string;
  merchantId: string;
  newPin: string;
}): Promise<Omit<ContractResponse, "data">> {
  const user = request.userIdOrUsername.trim();
  const answer = await postContract(
    fillPath("/staff/{id}/pin-reset", { id: user }),
    {
      merchantId: request.merchantId.trim(),
      pin: request.newPin,
      ...(isUserId(user) ? { userId: user } : { username: user }),
    },
    { token: getSessionToken() },
  );
  const { is, status } = judgeOutsider(answer);
  // What was never sent, since no such user can be, is refused.
  const isUnanswered = is === "silent" && status !== 0;
  return { ok: is === "taken", offline: answer.offline || isUnanswered, status };
}

function isUserId(user: string): boolean {
  const uuid = /^[0-9a-f]{8}-([0-9a-f]{4}-){3}[0-9a-f]{12}$/i;
  return /^u[-_]/i.test(user) || isDecimalId(user) || uuid.test(user);
}
