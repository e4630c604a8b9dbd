/**
 * Requests to the terminal routes at the address that was fixed when the app was built, else at the server that
 * was chosen on the device. They carry no terminal, and expired tokens stay expired.
 */

import { parseJson } from "../../base/reading";
import { buildSettings } from "../../platform/buildSettings";
import { getBaseUrl } from "../../session/server";
import { isOwnAnswer } from "./answers";
import type { ApiResult } from "./apiFetch";
import { getApiMode } from "./apiMode";
import { fillPath } from "./apiPath";
import { asciiHeaders } from "./headers";

export type ContractResponse = {
  ok: boolean;
  /** The HTTP status; 0 when no answer came. */
  status: number;
  /** No answer came, or there is no address. */
  offline: boolean;
  /** The JSON body; null when it was none. */
  data: unknown;
};

const TIMEOUT_MS = 9000;

/** Empty on a device without a server of its own, or one that works on examples. */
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

/** Where a terminal's events can be heard; empty when there is no such place. */
export function terminalEventsUrl(terminalId: string): string {
  const path = terminalId && fillPath("/terminals/{id}/events", { id: terminalId });
  return path && isContractConfigured() ? contractBase() + path : "";
}

export function getContract(path: string): Promise<ContractResponse> {
  return send(path, {});
}

export function postContract(
  path: string,
  body: unknown,
  { token }: { token?: string } = {},
): Promise<ContractResponse> {
  return send(path, {
    method: "POST",
    headers: asciiHeaders({
      "Content-Type": "application/json",
      ...(token && { Authorization: `Bearer ${token}` }),
    }),
    body: JSON.stringify(body),
  });
}

/** As `apiFetch`, for what is asked by both roads. */
export async function sendAsNewcomer(
  path: string,
  { body }: { body: unknown },
): Promise<ApiResult> {
  const { ok, status, data } = await postContract(path.replace(/^api\/v1/, ""), body);
  return { ok, status, data, fromDummy: ok && !isOwnAnswer(data) };
}

async function send(path: string, init: RequestInit): Promise<ContractResponse> {
  const nothing = { ok: false, status: 0, data: null };
  if (!isContractConfigured()) return { ...nothing, offline: true };
  // The path of an id that could lead elsewhere.
  if (path === "") return { ...nothing, offline: false };
  const request = new AbortController();
  const timer = setTimeout(() => request.abort(), TIMEOUT_MS);
  try {
    const response = await fetch(contractBase() + path, { ...init, signal: request.signal });
    const data = parseJson(await response.text()) ?? null;
    return { ok: response.ok, status: response.status, offline: false, data };
  } catch {
    return { ...nothing, offline: true };
  } finally {
    clearTimeout(timer);
  }
}
