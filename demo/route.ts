import { STATUS_CODES } from "node:http";
import { readRecord, readText } from "../src/base/reading";
import type { ApiRequest, Reply } from "./http";
import type { Merchant } from "./merchant";
import type { DemoSession } from "./sessions";

export type Method = "GET" | "POST" | "PUT" | "PATCH" | "DELETE";

export type Route = {
  method: Method;
  /** Written as in the app's address list, with `{names}` in the places of ids. */
  path: string;
  /** Only with the token of a session; the route then finds it in the request. */
  signedIn?: boolean;
  /** What comes under a known idempotency key gets the first answer again, and changes nothing. */
  once?: boolean;
  handle(request: RouteRequest, merchant: Merchant): Answer;
};

/** A request with what its address has in the places of the route's `{names}`. */
export type RouteRequest = ApiRequest & {
  params: Record<string, string>;
  session?: DemoSession;
};

/** The branch that a device says it stands in; empty when it names none. */
export const branchIdOf = ({ headers, query, body }: ApiRequest) =>
  readText(headers["x-branch-id"] ?? query.branchId ?? readRecord(body).branchId);

/** A device without a branch is told of all. */
export function isForBranch(request: ApiRequest, { branchId }: { branchId: string }): boolean {
  return ["", branchId].includes(branchIdOf(request));
}

export type Answer = Success | Refusal;

type Success = { status: number; data: unknown };

type Refusal = {
  status: number;
  error: string;
  message: string;
  details: Record<string, unknown>;
  /** Anything else that the app looks for beside these. */
  [member: string]: unknown;
};

export function ok(data: unknown, status = 200): Success {
  return { status, data };
}

export function refuse(
  status: number,
  error: string,
  message: string,
  details: Record<string, unknown> = {},
): Refusal {
  return { status, error, message, details };
}

/** Wraps an answer. A refusal has `data` as well, which tells nothing: its reason stands beside it. */
export function replyOf(answer: Answer): Reply {
  if ("error" in answer) {
    const { status } = answer;
    const envelope = { name: STATUS_CODES[status], code: 0, success: false, data: {} };
    return { status, body: { ...envelope, ...answer } };
  }
  const { status, data } = answer;
  return {
    status,
    body: { name: "OK", message: "Berhasil", code: 0, status, success: true, data },
  };
}

/** What an address has in the places of a path's `{names}`; undefined when the two don't fit. */
export function matchPath(path: string, address: string): Record<string, string> | undefined {
  const form = path.replace(/\{(\w+)\}/g, "(?<$1>[^/]+)");
  const match = new RegExp(`^${form}$`).exec(address);
  if (!match) return undefined;
  const params = Object.entries(match.groups ?? {});
  return Object.fromEntries(params.map(([name, value]) => [name, decodeURIComponent(value)]));
}
