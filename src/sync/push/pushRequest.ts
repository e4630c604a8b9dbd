import { isDone } from "../../backend/api/answers";
import { hasLostSession } from "../../backend/api/apiFetch";
import { refreshTokens } from "../../backend/api/tokenRefresh";
import { apiPost, apiPut, type VerbOptions } from "../../backend/api/verbs";
import type { TerminalMark } from "../../backend/outbox/outboxItem";
import { getLang, type Lang } from "../../base/i18n/language";
import { parseJson } from "../../base/reading";
import { withTimeout } from "../../base/withTimeout";
import { getTerminal } from "../../session/server";
import type { OperationRequest } from "./mapping/merchantOperation";

/** How a push reaches the backend: always for real, and never waiting for good. */

export type PushAnswer = {
  /** The backend has taken it. */
  ok: boolean;
  status: number;
  /** Parsed JSON, the text of anything else, or null without one. */
  body: unknown;
};

export const apiPostWithTimeout = inTime(apiPost);
export const apiPutWithTimeout = inTime(apiPut);

/** Rejects when no answer of the backend comes in time. */
function inTime(verb: typeof apiPost) {
  return async (
    path: string,
    body: unknown,
    options: VerbOptions = {},
    timeoutMs?: number,
  ): Promise<Response> => {
    const abort = new AbortController();
    try {
      const response = verb(path, body, { ...options, signal: abort.signal });
      return await withTimeout(response.then(receiveWhole), timeoutMs);
    } finally {
      abort.abort();
    }
  };
}

/** The head of an answer may come, and its body never. */
async function receiveWhole(response: Response): Promise<Response> {
  const { status, headers } = response;
  // Some statuses allow no body, not even an empty one.
  return new Response((await response.text()) || null, { status, headers });
}

const WEB_PAGE_ANSWERED: Readonly<Record<Lang, string>> = {
  id: "Yang menjawab halaman web, bukan server - periksa Wi-Fi dan URL server.",
  en: "A web page answered, not the server - check the Wi-Fi and the server URL.",
};

const WEB_PAGE = /^\s*<(.*<)?(!doctype html|html|head|body|meta|script)\b/is;

async function readAnswer(response: Response): Promise<PushAnswer> {
  const { ok, status } = response;
  const text = await response.text();
  // Whoever stands between the device and the backend, as the login page of a guest network does.
  if (ok && WEB_PAGE.test(text)) throw new Error(WEB_PAGE_ANSWERED[getLang()]);
  const body = text.trim() === "" ? null : (parseJson(text) ?? text);
  return { ok: isDone(ok, body), status, body };
}

export type PushRun = {
  /** What the device was when the run began. */
  terminal: TerminalMark;
  send: (request: OperationRequest, madeAt?: TerminalMark) => Promise<PushAnswer>;
  /** Whether the last requests have all failed, each after a long wait. */
  isHanging: () => boolean;
};

/** A network that is simply gone says so sooner. */
const HANG_MS = 500;
const MAX_HANGS = 3;

/** The requests of a run share one renewal of the session's token. */
export function startRun(): PushRun {
  const terminal: TerminalMark = getTerminal();
  let mayRenew = true;
  let hangs = 0;

  async function send(request: OperationRequest, madeAt = terminal): Promise<PushAnswer> {
    const { verb, path, body, idempotencyKey } = request;
    const post = verb === "PUT" ? apiPutWithTimeout : apiPostWithTimeout;
    const ask = async () =>
      readAnswer(await post(path, body, { idempotencyKey, terminal: madeAt }));
    const answer = await ask();
    const { status, body: data } = answer;
    const hasExpired = path.startsWith("api/") && hasLostSession({ status, data });
    if (!hasExpired || !mayRenew) return answer;
    mayRenew = false;
    return (await refreshTokens()) === "renewed" ? ask() : answer;
  }

  return {
    terminal,
    async send(request, madeAt) {
      const begun = Date.now();
      let isTroubled = true;
      try {
        const answer = await send(request, madeAt);
        isTroubled = isTrouble(answer.status);
        return answer;
      } finally {
        if (!isTroubled) hangs = 0;
        else if (Date.now() - begun > HANG_MS) hangs += 1;
      }
    },
    isHanging: () => hangs >= MAX_HANGS,
  };
}

/** The next request would probably fare no better. */
export function isTrouble(status: number): boolean {
  return [401, 408, 429].includes(status) || status >= 500;
}
