/** Sends the requests of a push, each with a timeout. Built-in examples never answer them. */

import { hasSucceeded, isBackendAnswer } from "../../backend/api/answers";
import { isSessionRefused, sendWithSession } from "../../backend/api/apiFetch";
import {
  getAnswerCount,
  isTemporaryFailure,
  trackReachability,
} from "../../backend/api/backendReach";
import { apiPost, apiPut, type VerbOptions } from "../../backend/api/httpRequests";
import type { EntryOrigin } from "../../backend/outbox/outboxItem";
import { tr } from "../../base/i18n/lookup";
import { parseJson } from "../../base/reading";
import { requestWithTimeout } from "../../base/withTimeout";
import { getTerminal } from "../../session/binding";
import type { OperationRequest } from "./mapping/merchantOperation";
import { pushTiming } from "./pushTiming";

export type PushAnswer = {
  /** The backend has accepted the request. */
  ok: boolean;
  status: number;
  /** The parsed JSON, else the text. null if the answer is empty. */
  body: unknown;
};

export const apiPostWithTimeout = withRequestTimeout(apiPost);
export const apiPutWithTimeout = withRequestTimeout(apiPut);

/** Adds a timeout to a request. It rejects if the whole answer doesn't arrive in time. */
function withRequestTimeout(verb: typeof apiPost) {
  return (
    path: string,
    body: unknown,
    options: VerbOptions = {},
    timeoutMs = pushTiming.answerMs,
  ): Promise<Response> =>
    requestWithTimeout(
      (signal) => verb(path, body, { ...options, signal }).then(readWholeAnswer),
      timeoutMs,
    );
}

/** Waits for the body of the answer too. A connection may break after the headers. */
async function readWholeAnswer(response: Response): Promise<Response> {
  const { status, headers } = response;
  // Some statuses allow no body, not even an empty one.
  return new Response((await response.text()) || null, { status, headers });
}

async function readAnswer(response: Response): Promise<PushAnswer> {
  const { ok, status } = response;
  const text = await response.text();
  const body = text.trim() === "" ? null : (parseJson(text) ?? text);
  if (ok && status !== 204 && !isBackendAnswer(body)) throw new Error(tr("sync_not_server"));
  return { ok: hasSucceeded(ok, body), status, body };
}

export type PushRun = {
  /** The terminal to which the device was bound when the run began. */
  terminal: EntryOrigin;
  send: (request: OperationRequest, madeAt?: EntryOrigin) => Promise<PushAnswer>;
  /**
   * Whether the backend seems to hang: since its last usable answer, three requests have waited
   * long in vain.
   */
  isHanging: () => boolean;
  /**
   * Whether the last request got no answer. A lost session and "too many requests" count as no
   * answer, a server error doesn't.
   */
  isSilent: () => boolean;
  /**
   * The number of the backend's last answer that shows that the last request may succeed if it is
   * sent again (see `getAnswerCount`). After a refused session, only an accepted or renewed session
   * shows that. Otherwise any answer does.
   */
  lastGoodAnswer: () => number;
};

/**
 * A failed request that took longer than this counts as hanging. Without a network, it fails
 * sooner.
 */
const HANG_MS = 500;
const MAX_HANGS = 3;

/** The number of the last answer with which the backend has accepted or renewed a session. */
let lastSessionAnswer = 0;

export function startPushRun(): PushRun {
  const terminal: EntryOrigin = getTerminal();
  let hangCount = 0;
  let isSilent = false;
  let wasSessionRefused = false;

  async function send(request: OperationRequest, madeAt = terminal): Promise<PushAnswer> {
    const { verb, path, body, idempotencyKey } = request;
    const post = verb === "PUT" ? apiPutWithTimeout : apiPostWithTimeout;
    // The older routes don't use the session.
    const usesSession = path.startsWith("api/");
    const sendOnce = async () => {
      // After a refusal, the request is only sent again if the session could be renewed.
      if (wasSessionRefused) lastSessionAnswer = getAnswerCount();
      const answer = await readAnswer(await post(path, body, { idempotencyKey, terminal: madeAt }));
      const result = { ...answer, data: answer.body };
      wasSessionRefused = usesSession && isSessionRefused(result);
      return result;
    };
    if (!usesSession) return trackReachability(sendOnce());
    const answer = await sendWithSession(path, sendOnce);
    if (!isGeneralFailure(answer)) lastSessionAnswer = getAnswerCount();
    return answer;
  }

  return {
    terminal,
    async send(request, madeAt) {
      const startedAt = Date.now();
      let hasFailed = true;
      isSilent = true;
      wasSessionRefused = false;
      try {
        const answer = await send(request, madeAt);
        isSilent = answer.status === 429 || isSessionRefused({ ...answer, data: answer.body });
        hasFailed = isGeneralFailure(answer);
        return answer;
      } finally {
        if (!hasFailed) hangCount = 0;
        else if (Date.now() - startedAt > HANG_MS) hangCount += 1;
      }
    },
    isHanging: () => hangCount >= MAX_HANGS,
    isSilent: () => isSilent,
    lastGoodAnswer: () => (wasSessionRefused ? lastSessionAnswer : getAnswerCount()),
  };
}

/**
 * Whether the next request would probably fail too: the backend has a fault, or the session is
 * lost.
 */
export function isGeneralFailure({ status, body }: Pick<PushAnswer, "status" | "body">): boolean {
  return isTemporaryFailure(status) || isSessionRefused({ status, data: body });
}
