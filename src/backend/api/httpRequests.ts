/**
 * Sends single requests to the backend and returns the raw response. An error status resolves like
 * any other response. Rejects if the request can't be sent, the network is lost or the caller
 * aborts. There is no timeout. Callers must check first that the device has a backend
 * (`getApiMode`).
 */

import { type BoundTerminal, getTerminal } from "../../session/binding";
import { apiUrl } from "../../session/server";
import { getSessionToken } from "../../session/session";
import { getApiMode } from "./apiMode";
import { measureClockLead } from "./backendClock";
import { fetchFromServer } from "./fetchFromServer";
import { toAsciiHeaders, toAsciiKey } from "./headers";

export type VerbOptions = {
  /** Sent instead of the session's token. */
  token?: string;
  idempotencyKey?: string;
  /** Sent instead of the terminal to which the device is bound. */
  terminal?: Pick<BoundTerminal, "terminalCode" | "branchId">;
  signal?: AbortSignal;
};

export type QueryParams = Readonly<Record<string, string | number | boolean>>;

export function apiGet(
  path: string,
  params: QueryParams = {},
  options: VerbOptions = {},
): Promise<Response> {
  const query = new URLSearchParams();
  const { branchId } = options.terminal ?? getTerminal();
  if (branchId) query.set("branchId", branchId);
  for (const [name, value] of Object.entries(params)) query.set(name, String(value));
  return send("GET", path, options, { query });
}

export function apiPost(path: string, body: unknown, options: VerbOptions = {}) {
  return send("POST", path, options, { body });
}

export function apiPut(path: string, body: unknown, options: VerbOptions = {}) {
  return send("PUT", path, options, { body });
}

export function apiPatch(path: string, body: unknown, options: VerbOptions = {}) {
  return send("PATCH", path, options, { body });
}

export function apiDelete(path: string, options: VerbOptions = {}): Promise<Response> {
  return send("DELETE", path, options, {});
}

type Verb = "GET" | "POST" | "PUT" | "PATCH" | "DELETE";

// This is async so that an error before the request is sent rejects too, like a lost network.
async function send(
  verb: Verb,
  path: string,
  options: VerbOptions,
  { query, body }: { query?: URLSearchParams; body?: unknown },
): Promise<Response> {
  if (getApiMode() === "dummy") throw new Error("Nothing leaves a device that works on examples.");
  const response = await fetchFromServer(apiUrl(path) + (query ? `?${query}` : ""), {
    method: verb,
    headers: buildHeaders(verb, path, options),
    ...(body === undefined ? {} : { body: JSON.stringify(body) }),
    ...(options.signal ? { signal: options.signal } : {}),
  });
  measureClockLead(response.headers.get("Date"));
  return response;
}

function buildHeaders(verb: Verb, path: string, options: VerbOptions): Record<string, string> {
  const headers: Record<string, string> = {};
  const { terminalCode, branchId } = options.terminal ?? getTerminal();
  const token = tokenFor(path, options);
  const key = toAsciiKey(options.idempotencyKey ?? "");
  if (verb !== "GET" && verb !== "DELETE") headers["Content-Type"] = "application/json";
  if (terminalCode) headers["X-Terminal-Code"] = terminalCode;
  // A GET request names the branch in its query.
  if (branchId && verb !== "GET") headers["X-Branch-Id"] = branchId;
  if (key) headers["Idempotency-Key"] = key;
  if (key && (verb === "POST" || verb === "PUT")) headers["X-Idempotency-Key"] = key;
  if (token) headers.Authorization = `Bearer ${token}`;
  return toAsciiHeaders(headers);
}

/**
 * Returns the bearer token for a path. The session's token is sent to paths under `api/` only,
 * never to the older routes.
 */
function tokenFor(path: string, options: VerbOptions): string {
  if (options.token) return options.token;
  return path.replace(/^\/+/, "").startsWith("api/") ? getSessionToken() : "";
}
