import { isRefusedAsInvalid } from "./answers";
import type { ClassifiedAnswer } from "./classifyAnswer";
import { requestWithShortTimeout } from "./requestResult";

type Body = Readonly<{ outboxId: string; [field: string]: unknown }>;

/**
 * Returns the idempotency key for repeating a request with fewer fields. The second request needs a
 * key of its own: the backend may have stored its refusal under the first key, or accept no other
 * body under it.
 */
export const keyForFewerFields = (key: string) => `${key}-plain`;

/**
 * Sends a change to the backend immediately, without waiting for the next push. Waits 8 seconds at
 * most for each answer. Returns true if the backend accepted the change. Only then is the queued
 * copy of the change no longer needed. The request and the queued copy have the same idempotency
 * key, the body's `outboxId`. Never rejects.
 *
 * `plain`: the same change with fewer fields. If the backend refuses `body` as invalid, `plain` is
 * sent in a second request, with an idempotency key of its own.
 */
export const postImmediate = async (path: string, body: Body, plain?: Body): Promise<boolean> =>
  (await postImmediateForAnswer(path, body, plain)).is === "taken";

/** Like `postImmediate`, but returns the backend's answer. */
export async function postImmediateForAnswer(
  path: string,
  body: Body,
  plain?: Body,
): Promise<ClassifiedAnswer> {
  const { outboxId } = body;
  let answer = await requestWithShortTimeout(path, { body, idempotencyKey: outboxId });
  if (plain && answer.is === "refused" && isRefusedAsInvalid(answer))
    answer = await requestWithShortTimeout(path, {
      body: plain,
      idempotencyKey: keyForFewerFields(outboxId),
    });
  return answer;
}
