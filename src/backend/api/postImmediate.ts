import { isInvalid } from "./answers";
import { askInTime } from "./wire";

type Body = Readonly<{ client_id?: string; [field: string]: unknown }>;

/**
 * Tells the backend of a change at once, and waits 8 seconds at most. Only a true answer means that the
 * copy that is queued isn't needed; it has the same key, the body's `client_id`. Never fails.
 *
 * `plain`: the same for a backend that doesn't know all of it.
 */
export async function postImmediate(path: string, body: Body, plain?: Body): Promise<boolean> {
  const ask = (told: Body) => askInTime(path, { body: told, idempotencyKey: told.client_id });
  let answer = await ask(body);
  if (plain && answer.is === "refused" && isInvalid(answer)) answer = await ask(plain);
  return answer.is === "taken";
}
