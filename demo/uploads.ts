import type { ApiRequest, Reply } from "./http";
import type { Merchant } from "./merchant";

/**
 * Answers a request for a photo that a till has uploaded. Returns undefined for any other request.
 */
export async function serveUpload(
  { method, path, headers }: ApiRequest,
  { floor }: Merchant,
): Promise<Reply | undefined> {
  const file = method === "GET" && floor.uploads.get(`http://${headers.host}/${path}`);
  if (!file) return undefined;
  return { status: 200, type: file.type, body: Buffer.from(await file.arrayBuffer()) };
}
