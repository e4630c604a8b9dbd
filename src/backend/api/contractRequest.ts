/**
 * Sends requests to the terminal routes for devices that may not be bound to a terminal yet. The
 * requests go to the address that was set when the app was built, else to the server that was
 * chosen on the device. They have no headers that name the device's terminal, and an expired token
 * isn't renewed.
 */

import { parseJson } from "../../base/reading";
import { buildSettings } from "../../platform/buildSettings";
import { getBaseUrl } from "../../session/server";
import { isBackendAnswer } from "./answers";
import type { ApiResult } from "./apiFetch";
import { getApiMode } from "./apiMode";
import { fillPath } from "./apiPath";
import { fetchFromServer } from "./fetchFromServer";
import { toAsciiHeaders } from "./headers";

export type ContractResponse = {
  ok: boolean;
  /** The HTTP status; 0 without an answer. */
  status: number;
  /** True if there was no answer, or if the device has no server. */
  offline: boolean;
  /** The JSON body; null if the answer has none, and without an answer. */
  data: unknown;
};

const TIMEOUT_MS = 9000;

/**
 * Returns the address of the terminal routes, such as "https://shop.example/api/v1". Empty if the
 * device has no server, or works with the built-in examples.
 */
export function contractBase(): string {
  if (getApiMode() === "dummy") return "";
  const { terminalApiBaseUrl, apiBaseUrl } = buildSettings;
  const chosen = getApiMode() === "real" ? getBaseUrl() : "";
  const base = (terminalApiBaseUrl || apiBaseUrl || chosen).replace(/\/+$/, "");
  return base === "" || base.endsWith("/api/v1") ? base : `${base}/api/v1`;
}

export function isContractConfigured(): boolean {
  return contractBase() !== "";
}

/**
 * Returns the address of a terminal's event stream. Empty if the device has no server, or if the id
 * is empty or invalid.
 */
export function terminalEventsUrl(terminalId: string): string {
  const path = terminalId && fillPath("/terminals/{id}/events", { id: terminalId });
  return path && isContractConfigured() ? contractBase() + path : "";
}

export function getFromTerminalRoute(path: string): Promise<ContractResponse> {
  return send(path, {});
}

export function postToTerminalRoute(
  path: string,
  body: unknown,
  { token }: { token?: string } = {},
): Promise<ContractResponse> {
  return send(path, {
    method: "POST",
    headers: toAsciiHeaders({
      "Content-Type": "application/json",
      ...(token && { Authorization: `Bearer ${token}` }),
    }),
    body: JSON.stringify(body),
  });
}

/**
 * Posts a request without the session's token, and without the headers that name the device's
 * terminal. Functions that take a `send` function, such as `bindTerminal`, get this one while the
 * device is being installed.
 */
export async function postWithoutSession(
  path: string,
  { body }: { body: unknown },
): Promise<ApiResult> {
  const { ok, status, data } = await postToTerminalRoute(path.replace(/^api\/v1/, ""), body);
  return { ok, status, data, fromDummy: ok && !isBackendAnswer(data) };
}

async function send(path: string, init: RequestInit): Promise<ContractResponse> {
  const emptyResponse = { ok: false, status: 0, data: null };
  if (!isContractConfigured()) return { ...emptyResponse, offline: true };
  // `fillPath` returns an empty path if an id could lead to another address.
  if (path === "") return { ...emptyResponse, offline: false };
  const request = new AbortController();
  const timer = setTimeout(() => request.abort(), TIMEOUT_MS);
  try {
    const response = await fetchFromServer(contractBase() + path, {
      ...init,
      signal: request.signal,
    });
    const data = parseJson(await response.text()) ?? null;
    return { ok: response.ok, status: response.status, offline: false, data };
  } catch {
    return { ...emptyResponse, offline: true };
  } finally {
    clearTimeout(timer);
  }
}
