import type { IncomingMessage, ServerResponse } from "node:http";
import { buffer, text } from "node:stream/consumers";

export type ApiRequest = {
  method: string;
  /** The path without a leading slash, as in the app's list of addresses. */
  path: string;
  query: Record<string, string>;
  headers: IncomingMessage["headers"];
  /**
   * Parsed JSON, a form with files, or any other body as text. undefined if there is no body, or if
   * a form can't be read.
   */
  body: unknown;
};

export type Reply = {
  status: number;
  /** A text or a file's bytes are sent as they are, anything else as JSON. */
  body: unknown;
  type?: string;
};

/**
 * CORS headers. They allow requests from an app that another server has served, such as the
 * development server.
 */
export const CORS_HEADERS = {
  "access-control-allow-origin": "*",
  "access-control-allow-methods": "GET, POST, PUT, PATCH, DELETE",
  "access-control-allow-headers":
    "authorization, content-type, idempotency-key, x-idempotency-key, x-terminal-code, x-branch-id, last-event-id",
  "access-control-expose-headers": "date",
};

export async function readRequest(incoming: IncomingMessage): Promise<ApiRequest> {
  const { pathname, searchParams } = new URL(`http://demo${incoming.url}`);
  return {
    method: incoming.method ?? "",
    path: pathname.replace(/^\/+|\/+$/g, ""),
    query: Object.fromEntries(searchParams),
    headers: incoming.headers,
    body: await readBody(incoming),
  };
}

async function readBody(incoming: IncomingMessage): Promise<unknown> {
  const type = incoming.headers["content-type"] ?? "";
  if (!type.startsWith("multipart/")) return parseBody(await text(incoming));
  const form = new Response(await buffer(incoming), { headers: { "content-type": type } });
  return form.formData().catch(() => undefined);
}

function parseBody(body: string): unknown {
  try {
    return JSON.parse(body);
  } catch {
    return body || undefined;
  }
}

export function sendReply(response: ServerResponse, { status, body, type }: Reply): void {
  const isRaw = typeof body === "string" || Buffer.isBuffer(body);
  const content = isRaw ? body : JSON.stringify(body);
  response.writeHead(status, {
    ...CORS_HEADERS,
    "cache-control": "no-cache",
    "content-type": type ?? (isRaw ? "text/html" : "application/json"),
  });
  response.end(content);
}
