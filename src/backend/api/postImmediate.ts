import { isInvalid } from "./answers";
import type { Verdict } from "./verdict";
import { askInTime } from "./wire";

type Body = Readonly<{ outboxId: string; [field: string]: unknown }>;

/**
 * For the same in fewer fields: a backend may remember under a key that it has refused, or take no other body under it.
 */
export const plainKey = (key: string) => `${key}-plain`;

/**
 * Tells the backend of a change at once, and waits 8 seconds at most. Only a true answer means that the
 * copy that is queued isn't needed; it has the same key, the body's `outboxId`. Never fails.
 *
 * `plain`: the same for a backend that doesn't know all of it.
 */
export const postImmediate = async (path: string, body: Body, plain?: Body): Promise<boolean> =>
  (await askImmediate(path, body, plain)).is === "taken";

/** The same for whoever reads the answer. */
export async function askImmediate(path: string, body: Body, plain?: Body): Promise<Verdict> {
  const { outboxId } = body;
  let answer = await askInTime(path, { body, idempotencyKey: outboxId });
  if (plain && answer.is === "refused" && isInvalid(answer))
    answer = await askInTime(path, { body: plain, idempotencyKey: plainKey(outboxId) });
  return answer;
}
