/** How a push reaches the backend: always for real, and never waiting for good. */

import { isDone, isOwnAnswer } from "../../backend/api/answers";
import { askInSession, hasLostSession } from "../../backend/api/apiFetch";
import { heed, isTroubled } from "../../backend/api/reach";
import { apiPost, apiPut, type VerbOptions } from "../../backend/api/verbs";
import type { TerminalMark } from "../../backend/outbox/outboxItem";
import { tr } from "../../base/i18n/lookup";
import { parseJson } from "../../base/reading";
import { requestWithTimeout } from "../../base/withTimeout";
import { getTerminal } from "../../session/binding";
import type { OperationRequest } from "./mapping/merchantOperation";
import { pace } from "./pace";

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
  return (
    path: string,
    body: unknown,
    options: VerbOptions = {},
    timeoutMs = pace.answerMs,
  ): Promise<Response> =>
    requestWithTimeout(
      (signal) => verb(path, body, { ...options, signal }).then(receiveWhole),
      timeoutMs,
    );
}

/** The head of an answer may come, and its body never. */
async function receiveWhole(response: Response): Promise<Response> {
  const { status, headers } = response;
  // Some statuses allow no body, not even an empty one.
  return new Response((await response.text()) || null, { status, headers });
}

async function readAnswer(response: Response): Promise<PushAnswer> {
  const { ok, status } = response;
  const text = await response.text();
  const body = text.trim() === "" ? null : (parseJson(text) ?? text);
  if (ok && status !== 204 && !isOwnAnswer(body)) throw new Error(tr("sync_not_server"));
  return { ok: isDone(ok, body), status, body };
}

export type PushRun = {
  /** What the device was when the run began. */
  terminal: TerminalMark;
  send: (request: OperationRequest, madeAt?: TerminalMark) => Promise<PushAnswer>;
  /** Whether the last requests have all failed, each after a long wait. */
  isHanging: () => boolean;
  /** Whether the last request got no answer, or one that says nothing of it: of the session, or of too many requests. */
  isSilent: () => boolean;
};

/** A network that is simply gone says so sooner. */
const HANG_MS = 500;
const MAX_HANGS = 3;

export function startRun(): PushRun {
  const terminal: TerminalMark = getTerminal();
  let hangs = 0;
  let isSilent = false;

  async function send(request: OperationRequest, madeAt = terminal): Promise<PushAnswer> {
    const { verb, path, body, idempotencyKey } = request;
    const post = verb === "PUT" ? apiPutWithTimeout : apiPostWithTimeout;
    const ask = async () => {
      const answer = await readAnswer(await post(path, body, { idempotencyKey, terminal: madeAt }));
      return { ...answer, data: answer.body };
    };
    // The older routes know no session.
    return path.startsWith("api/") ? askInSession(path, ask) : heed(ask());
  }

  return {
    terminal,
    async send(request, madeAt) {
      const begun = Date.now();
      let isVain = true;
      isSilent = true;
      try {
        const answer = await send(request, madeAt);
        isSilent = answer.status === 429 || hasLostSession({ ...answer, data: answer.body });
        isVain = isTrouble(answer);
        return answer;
      } finally {
        if (!isVain) hangs = 0;
        else if (Date.now() - begun > HANG_MS) hangs += 1;
      }
    },
    isHanging: () => hangs >= MAX_HANGS,
    isSilent: () => isSilent,
  };
}

/** The next request would probably fare no better. */
export function isTrouble({ status, body }: Pick<PushAnswer, "status" | "body">): boolean {
  return isTroubled(status) || hasLostSession({ status, data: body });
}
