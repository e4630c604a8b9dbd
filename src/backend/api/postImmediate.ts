import { askInTime } from "./wire";

/**
 * Tells the backend of a change at once, and waits 8 seconds at most. Only a true answer means that the
 * copy that is queued isn't needed; it has the same key, the body's `client_id`. Never fails.
 */
export async function postImmediate(
  path: string,
  body: Readonly<{ client_id?: string; [field: string]: unknown }>,
): Promise<boolean> {
  return (await askInTime(path, { body, idempotencyKey: body.client_id })).is === "taken";
}
