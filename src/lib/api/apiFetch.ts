import {
  getCustomBaseUrl,
  getServerEnv,
  setCustomBaseUrl,
  setServerEnv,
} from "../../config/server";
import {
  apiDelete,
  apiGet,
  apiPatch,
  apiPost,
  apiPut,
  type QueryParams,
  type VerbOptions,
} from "../../config/verbs";
import { buildSettings } from "../../platform/buildSettings";
import { ignoreFailure } from "../listeners";

/**
 * - `real`: requests go to the network.
 * - `dummy`: requests are answered from the built-in examples.
 * - `local`: nothing is sent, and every feature runs on local data.
 */
export type ApiMode = "real" | "dummy" | "local";

export type ApiRequestOptions = VerbOptions & {
  /** POST when absent. */
  method?: "GET" | "POST" | "PUT" | "PATCH" | "DELETE";
  body?: unknown;
  /** The query of a GET. */
  params?: QueryParams;
};

export type ApiResult = {
  ok: boolean;
  /** The HTTP status; 0 when nothing was sent. */
  status: number;
  data: unknown;
  /** The backend didn't answer: whoever needs its word treats this as no answer at all. */
  fromDummy: boolean;
};

// A server that was chosen at build time takes the place of any other.
if (buildSettings.apiBaseUrl) {
  ignoreFailure(() => {
    setCustomBaseUrl(buildSettings.apiBaseUrl);
    setServerEnv("custom");
  });
}

export function getApiMode(): ApiMode {
  if (buildSettings.apiBaseUrl) return "real";
  if (buildSettings.dummy === "1") return "dummy";
  return getServerEnv() === "custom" && getCustomBaseUrl().trim() ? "real" : "local";
}

/** Asks the backend. It never rejects: a lost network comes back as a result like any other. */
export async function apiFetch(path: string, options: ApiRequestOptions = {}): Promise<ApiResult> {
  const mode = getApiMode();
  if (mode === "local") return { ok: false, status: 0, data: null, fromDummy: false };
  if (mode === "real") {
    try {
      const response = await send(path, options);
      const data: unknown = await response.json();
      return { ok: response.ok, status: response.status, data, fromDummy: false };
    } catch {}
  }
  return { ok: false, status: 404, data: NO_EXAMPLE, fromDummy: true };
}

const NO_EXAMPLE = {
  name: "Not Found",
  message: "Endpoint belum punya dummy JSON.",
  code: "E422",
  status: 404,
  success: false,
  data: {},
} as const;

function send(path: string, options: ApiRequestOptions): Promise<Response> {
  const { method, body = {}, params, ...verbOptions } = options;
  switch (method) {
    case "GET":
      return apiGet(path, params, verbOptions);
    case "DELETE":
      return apiDelete(path, verbOptions);
    case "PUT":
      return apiPut(path, body, verbOptions);
    case "PATCH":
      return apiPatch(path, body, verbOptions);
    default:
      return apiPost(path, body, verbOptions);
  }
}

/** Opens an answer's envelope. A body without one is its own data. */
export function unwrap(body: unknown): { success: boolean; data: unknown } {
  if (typeof body === "object" && body !== null && "data" in body) {
    const success = !("success" in body && body.success === false);
    return { success, data: body.data ?? {} };
  }
  return { success: true, data: body };
}
