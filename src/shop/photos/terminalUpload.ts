/**
 * Uploads a file of this device to the backend. Unlike other requests, this one doesn't renew an
 * expired token, and its refusal doesn't sign the user out.
 */

import { getApiMode } from "../../backend/api/apiMode";
import { ApiPath, fillPath } from "../../backend/api/apiPath";
import { fetchFromServer } from "../../backend/api/fetchFromServer";
import { toAsciiHeaders } from "../../backend/api/headers";
import {
  failureWithReason,
  noAnswerFailure,
  type TerminalApiResult,
  toTerminalResult,
} from "../../backend/api/terminalApi";
import { firstText, readRecord } from "../../base/reading";
import { requestWithTimeout } from "../../base/withTimeout";
import { appendFileToForm } from "../../platform/localFile";
import { getTerminal } from "../../session/binding";
import { apiUrl } from "../../session/server";
import { getSessionToken } from "../../session/session";

const UPLOAD_TIMEOUT_MS = 25_000;

export async function uploadTerminalFile(
  terminalId: string,
  localUri: string,
): Promise<TerminalApiResult<{ url: string }>> {
  const id = terminalId.trim();
  const uri = localUri.trim();
  if (id === "" || uri === "" || WEB_ADDRESS.test(uri)) return noAnswerFailure(400);
  const path = fillPath(ApiPath.terminalUploads, { id });
  if (getApiMode() !== "real" || path === "") return noAnswerFailure();
  try {
    // After the timeout the answer is ignored, but the file may still arrive.
    const answer = await requestWithTimeout(
      (signal) => sendFile(path, uri, signal),
      UPLOAD_TIMEOUT_MS,
    );
    const names = ["url", "fileUrl", "file_url", "location"];
    return toTerminalResult(
      answer,
      (data, { body }) => {
        const url = firstText([data, readRecord(body)], names, WEB_ADDRESS);
        return url ? { url } : undefined;
      },
      failureWithReason,
    );
  } catch {
    return noAnswerFailure();
  }
}

const WEB_ADDRESS = /^https?:\/\/./i;

async function sendFile(path: string, uri: string, signal: AbortSignal) {
  const { terminalCode, branchId } = getTerminal();
  const token = getSessionToken();
  const form = new FormData();
  await appendFileToForm(form, "file", uri, fileNameOf(uri), mimeTypeOf(uri));
  const response = await fetchFromServer(apiUrl(path), {
    method: "POST",
    headers: toAsciiHeaders({
      ...(terminalCode && { "X-Terminal-Code": terminalCode }),
      ...(branchId && { "X-Branch-Id": branchId }),
      ...(token && { Authorization: `Bearer ${token}` }),
    }),
    body: form,
    signal,
  });
  const data: unknown = await response.json().catch(() => null);
  return { ok: response.ok, status: response.status, data, fromDummy: false };
}

/** The file's own name if it is a simple one with an extension, else a new name. */
function fileNameOf(uri: string): string {
  const [address = ""] = uri.split(/[?#]/);
  const name = address.slice(address.lastIndexOf("/") + 1).trim();
  return /^[A-Za-z0-9][A-Za-z0-9._-]{1,100}$/.test(name) && name.includes(".")
    ? name
    : `proof-${Date.now()}.jpg`;
}

function mimeTypeOf(uri: string): string {
  const [, extension = ""] = /\.([a-z0-9]+)(?:[?#].*)?$/i.exec(uri) ?? [];
  return MIME_TYPES[extension.toLowerCase()] ?? "image/jpeg";
}

const MIME_TYPES: Readonly<Record<string, string>> = {
  png: "image/png",
  webp: "image/webp",
  heic: "image/heic",
  heif: "image/heic",
  gif: "image/gif",
};
