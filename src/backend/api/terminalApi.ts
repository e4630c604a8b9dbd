/**
 * The backend's routes for branches and terminals. Here is what all requests of a terminal have in
 * common, and which branches and terminals there are.
 */

import { firstNonNull, type JsonRecord, readList, readRecord, readText } from "../../base/reading";
import { parseDeviceRole, type TerminalTag } from "../../session/device/terminalTag";
import { demoTerminals } from "../fixtures/terminals";
import { readRefusal } from "./answers";
import { type ApiResult, apiFetchInTime, type TimedRequestOptions } from "./apiFetch";
import { getApiMode } from "./apiMode";
import { ApiPath, fillPath } from "./apiPath";
import { judge, type Verdict } from "./verdict";

export type TerminalApiResult<T> = { ok: true; data: T; fromDummy: boolean } | TerminalApiFailure;

export type TerminalApiFailure = {
  ok: false;
  /** `need_be`: this device has no backend. `offline`: it has one that didn't do as asked. */
  reason: "need_be" | "offline";
  /** The HTTP status; 0 when nothing was sent. */
  status: number;
  fromDummy: boolean;
  /** What the backend says of it, for people. */
  serverMessage?: string;
} & (
  | {
      is: "refused";
      /** To act upon, where a caller can. */
      errorCode?: string;
    }
  /** Nobody has judged, or the answer lacks what matters. */
  | { is: "silent" }
);

/** Makes the result from the answer; undefined: it lacks what matters. */
type Read<T> = (data: JsonRecord, answer: Taken) => T | undefined;

type Taken = Verdict & { is: "taken" };

type Refused = Verdict & { is: "refused" };

type ToFailure = (answer: ApiResult) => TerminalApiFailure;

/** Sends one request, for which somebody waits. */
export async function askTerminalApi<T>(
  path: string,
  options: TimedRequestOptions,
  read: Read<T>,
  toFailure?: ToFailure,
  /** Some refusals say that it had been done before. */
  readRefused?: (refusal: Refused) => T | undefined,
): Promise<TerminalApiResult<T>> {
  return readAnswer(await apiFetchInTime(path, options), read, toFailure, readRefused);
}

/** For what was sent on a road of its own. */
export function readAnswer<T>(
  answer: ApiResult,
  read: Read<T>,
  toFailure: ToFailure = failure,
  readRefused: (refusal: Refused) => T | undefined = () => undefined,
): TerminalApiResult<T> {
  const verdict = judge(answer);
  let data: T | undefined;
  if (verdict.is === "taken") data = read(readRecord(verdict.data), verdict);
  if (verdict.is === "refused") data = readRefused(verdict);
  return data === undefined ? toFailure(answer) : { ok: true, data, fromDummy: false };
}

function failure(answer: ApiResult): TerminalApiFailure {
  const verdict = judge(answer);
  const { fromDummy } = answer;
  return verdict.is === "refused"
    ? { ...notSent(verdict.status), is: "refused" }
    : { ...notSent(answer.status), fromDummy };
}

export function notSent(status = 0): TerminalApiFailure {
  const reason = getApiMode() === "local" ? "need_be" : "offline";
  return { ok: false, is: "silent", reason, status, fromDummy: false };
}

/** A failure that tells what the backend said. */
export function refusal(answer: ApiResult): TerminalApiFailure {
  const { code, message } = readRefusal(answer.data);
  const said = { errorCode: code, serverMessage: message };
  return { ...failure(answer), ...said };
}

/** As `refusal`, when it was the backend that answered. */
export function refusalOrSilence(answer: ApiResult): TerminalApiFailure {
  return answer.fromDummy ? failure(answer) : refusal(answer);
}

export type BranchInfo = { id: string; name: string };

export function fetchMyBranches(): Promise<TerminalApiResult<{ branches: BranchInfo[] }>> {
  return askTerminalApi(ApiPath.branches, { method: "GET" }, (data) => ({
    branches: readList(listIn(data, "branches"))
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
  /** Empty when it is none that this app knows. */
  tag: TerminalTag | "";
  pinSet: boolean;
  /** On a customer display: the cashier terminal that it follows. */
  pairedKasirId?: string;
  /** On a cashier terminal: the display that follows it. */
  pairedViewId?: string;
  verified?: boolean;
};

type BranchTerminals = { branchId: string; terminals: TerminalInfo[] };

/** Where the backend gives none, the demo branch has built-in terminals (`fromDummy`). */
export async function fetchBranchTerminals(
  branchId: string,
): Promise<TerminalApiResult<BranchTerminals>> {
  const read = (data: unknown) => ({
    branchId,
    terminals: readList(listIn(data, "terminals")).map(readTerminal),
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

/** A list is the whole answer, or one of its members. */
export function listIn(data: unknown, member: string): unknown {
  return Array.isArray(data) ? data : readRecord(data)[member];
}
