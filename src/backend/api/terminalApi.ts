/**
 * Sends requests about terminals and reads their answers. Also fetches the merchant's branches and
 * terminals.
 */

import { firstNonNull, type JsonRecord, readList, readRecord, readText } from "../../base/reading";
import { parseDeviceRole, type TerminalTag } from "../../session/device/terminalTag";
import { demoTerminals } from "../fixtures/terminals";
import { readRefusal } from "./answers";
import { type ApiResult, apiFetchWithTimeout, type TimedRequestOptions } from "./apiFetch";
import { getApiMode } from "./apiMode";
import { ApiPath, fillPath } from "./apiPath";
import { type ClassifiedAnswer, classifyAnswer } from "./classifyAnswer";

export type TerminalApiResult<T> = { ok: true; data: T; fromDummy: boolean } | TerminalApiFailure;

export type TerminalApiFailure = {
  ok: false;
  /**
   * `need_be`: this device has no backend. `offline`: its backend refused the request or gave no
   * usable answer.
   */
  reason: "need_be" | "offline";
  /**
   * The HTTP status; 0 if there is none. With `fromDummy`, that of the built-in example, or 404 if
   * there is no example.
   */
  status: number;
  fromDummy: boolean;
  /** The message in the answer. With `fromDummy`, it isn't the backend's. */
  serverMessage?: string;
} & (
  | {
      is: "refused";
      /** The backend's error code, for callers that react to it. */
      errorCode?: string;
    }
  /** There is no usable answer, or it lacks needed data. */
  | { is: "silent" }
);

/** Makes the result from the answer's data. Returns undefined if needed data are missing. */
type ResultReader<T> = (data: JsonRecord, answer: AcceptedAnswer) => T | undefined;

type AcceptedAnswer = ClassifiedAnswer & { is: "taken" };

type RefusedAnswer = ClassifiedAnswer & { is: "refused" };

type FailureBuilder = (answer: ApiResult) => TerminalApiFailure;

/**
 * Sends a request about a terminal, and makes the result from the answer with `read`. Never
 * rejects.
 */
export async function askTerminalApi<T>(
  path: string,
  options: TimedRequestOptions,
  read: ResultReader<T>,
  toFailure?: FailureBuilder,
  /**
   * Makes a result from a refusal that isn't a failure, such as one that says that the request had
   * been carried out before. Returns undefined if the refusal is a failure.
   */
  readRefused?: (refusal: RefusedAnswer) => T | undefined,
): Promise<TerminalApiResult<T>> {
  return toTerminalResult(await apiFetchWithTimeout(path, options), read, toFailure, readRefused);
}

/** Like `askTerminalApi`, for an answer that the caller has fetched in another way. */
export function toTerminalResult<T>(
  answer: ApiResult,
  read: ResultReader<T>,
  toFailure: FailureBuilder = createFailure,
  readRefused: (refusal: RefusedAnswer) => T | undefined = () => undefined,
): TerminalApiResult<T> {
  const classified = classifyAnswer(answer);
  let data: T | undefined;
  if (classified.is === "taken") data = read(readRecord(classified.data), classified);
  if (classified.is === "refused") data = readRefused(classified);
  return data === undefined ? toFailure(answer) : { ok: true, data, fromDummy: false };
}

function createFailure(answer: ApiResult): TerminalApiFailure {
  const classified = classifyAnswer(answer);
  const { fromDummy } = answer;
  return classified.is === "refused"
    ? { ...noAnswerFailure(classified.status), is: "refused" }
    : { ...noAnswerFailure(answer.status), fromDummy };
}

/** The failure of a request that wasn't sent or has no usable answer. */
export function noAnswerFailure(status = 0): TerminalApiFailure {
  const reason = getApiMode() === "local" ? "need_be" : "offline";
  return { ok: false, is: "silent", reason, status, fromDummy: false };
}

/** Returns a failure with the answer's error code and message. */
export function failureWithReason(answer: ApiResult): TerminalApiFailure {
  const { code, message } = readRefusal(answer.data);
  const answerReason = { errorCode: code, serverMessage: message };
  return { ...createFailure(answer), ...answerReason };
}

/**
 * Like `failureWithReason`, but leaves out code and message if the answer is a built-in example.
 */
export function failureWithBackendReason(answer: ApiResult): TerminalApiFailure {
  return answer.fromDummy ? createFailure(answer) : failureWithReason(answer);
}

export type BranchInfo = { id: string; name: string };

export function fetchMyBranches(): Promise<TerminalApiResult<{ branches: BranchInfo[] }>> {
  return askTerminalApi(ApiPath.branches, { method: "GET" }, (data) => ({
    branches: readList(findListIn(data, "branches"))
      .map(readBranch)
      .filter(({ id }) => id !== ""),
  }));
}

export function readBranch(entry: unknown): BranchInfo {
  const branch = readRecord(entry);
  return {
    id: readText(firstNonNull(branch, "id", "branchId")),
    name: readText(firstNonNull(branch, "name", "branchName")),
  };
}

export type TerminalInfo = {
  terminalId: string;
  terminalCode: string;
  name: string;
  /** What the terminal is used for; empty if the app doesn't know the backend's word for it. */
  tag: TerminalTag | "";
  pinSet: boolean;
  /** On a customer display: the id of the cashier terminal whose orders it shows. */
  pairedKasirId?: string;
  /** On a cashier terminal: the id of its customer display. */
  pairedViewId?: string;
  verified?: boolean;
};

type BranchTerminals = { branchId: string; terminals: TerminalInfo[] };

/**
 * Fetches the terminals of a branch. If that fails for the demo branch or an empty id, returns
 * built-in terminals (`fromDummy`).
 */
export async function fetchBranchTerminals(
  branchId: string,
): Promise<TerminalApiResult<BranchTerminals>> {
  const read = (data: unknown) => ({
    branchId,
    terminals: readList(findListIn(data, "terminals")).map(readTerminal),
  });
  const path = fillPath(ApiPath.branchTerminals, { id: branchId });
  const answer = await askTerminalApi(path, { method: "GET" }, read);
  const { data } = demoTerminals.response;
  const isDemoBranch = ["", data.branchId].includes(branchId.trim());
  return answer.ok || !isDemoBranch ? answer : { ok: true, data: read(data), fromDummy: true };
}

export function readTerminal(entry: unknown): TerminalInfo {
  const terminal = readRecord(entry);
  const text = (...names: string[]) => readText(firstNonNull(terminal, ...names));
  const pairedKasirId = text("pairedKasirId", "pairedKasir");
  const pairedViewId = text("pairedViewId", "pairedView");
  return {
    terminalId: text("terminalId", "id"),
    terminalCode: text("terminalCode", "code"),
    name: text("name"),
    tag: readTag(terminal.tag),
    pinSet: terminal.pinSet === true,
    ...(pairedKasirId && { pairedKasirId }),
    ...(pairedViewId && { pairedViewId }),
    ...("verified" in terminal && { verified: terminal.verified === true }),
  };
}

export function readTag(value: unknown): TerminalTag | "" {
  return parseDeviceRole(value) ?? "";
}

/** Returns the list in an answer: the whole answer, or its field `member`. */
export function findListIn(data: unknown, member: string): unknown {
  return Array.isArray(data) ? data : readRecord(data)[member];
}
