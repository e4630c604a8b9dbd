import type { IncomingMessage, ServerResponse } from "node:http";
import { buffer, text } from "node:stream/consumers";

export type ApiRequest = {
  method: string;
  /** Written as in the app's address list, without a leading slash. */
  path: string;
  query: Record<string, string>;
  headers: IncomingMessage["headers"];
  /** The parsed JSON, a form with files, the text of any other body, or undefined without one. */
  body: unknown;
};

export type Reply = {
  status: number;
  /** A text or a file's bytes are sent as they stand, anything else as JSON. */
  body: unknown;
  type?: string;
};

/** The app runs at another address than this when the development server hands it out. */
export const FOR_OTHER_ORIGINS = {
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

export function send(response: ServerResponse, { status, body, type }: Reply): void {
  const isRaw = typeof body === "string" || Buffer.isBuffer(body);
  const content = isRaw ? body : JSON.stringify(body);
  response.writeHead(status, {
    ...FOR_OTHER_ORIGINS,
    "cache-control": "no-cache",
    "content-type": type ?? (isRaw ? "text/html" : "application/json"),
  });
  response.end(content);
}
