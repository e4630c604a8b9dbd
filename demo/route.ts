import { STATUS_CODES } from "node:http";
import { readRecord, readText } from "../src/base/reading";
import type { ApiRequest, Reply } from "./http";
import type { Merchant } from "./merchant";
import type { DemoSession } from "./sessions";

export type Method = "GET" | "POST" | "PUT" | "PATCH" | "DELETE";

export type Route = {
  method: Method;
  /**
   * The path as in the app's list of addresses. Ids have placeholders, as in
   * "api/v1/terminals/{id}".
   */
  path: string;
  /** Whether requests without the token of an active session are refused. */
  signedIn?: boolean;
  /**
   * If an accepted request is repeated with the same idempotency key, the route doesn't run again:
   * the request gets the first answer.
   */
  once?: boolean;
  handle(request: RouteRequest, merchant: Merchant): Answer;
};

/**
 * A request. `params`: the values of the path's placeholders, by their names. `session`: the active
 * session to which the request's token belongs, if there is one.
 */
export type RouteRequest = ApiRequest & {
  params: Record<string, string>;
  session?: DemoSession;
};

/** The branch id that a device sends; empty if it sends none. */
export const branchIdOf = ({ headers, query, body }: ApiRequest) =>
  readText(headers["x-branch-id"] ?? query.branchId ?? readRecord(body).branchId);

/**
 * Whether a record belongs to the branch that the request names. True for every record if the
 * request names no branch.
 */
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
  /** Further fields that the app reads, such as `existingId`. */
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

/**
 * Wraps an answer in the fields that all of the backend's responses have. A refusal also has
 * `data`, which is always empty.
 */
export function wrapAnswer(answer: Answer): Reply {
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

/**
 * The values of a path's placeholders in an address. Returns undefined if the address doesn't fit
 * the path.
 */
export function matchPath(path: string, address: string): Record<string, string> | undefined {
  const pattern = path.replace(/\{(\w+)\}/g, "(?<$1>[^/]+)");
  const match = new RegExp(`^${pattern}$`).exec(address);
  if (!match) return undefined;
  const params = Object.entries(match.groups ?? {});
  return Object.fromEntries(params.map(([name, value]) => [name, decodeURIComponent(value)]));
}
