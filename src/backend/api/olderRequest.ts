import { type JsonRecord, readRecord } from "../../base/reading";
import { unwrap } from "./answers";
import { apiFetchWithTimeout } from "./apiFetch";
import { classifyAnswer } from "./classifyAnswer";

export type OlderRouteAnswer = {
  data: JsonRecord;
  /** True if the backend gave no usable answer. `data` is then a built-in example, or empty. */
  fromDummy: boolean;
};

/**
 * Sends a request to one of the older routes. If the backend refuses it, `data` is empty. Rejects
 * on a device without a server, and if the answer's body is `null`.
 */
export async function askOlderRoute(path: string, body: JsonRecord): Promise<OlderRouteAnswer> {
  const answer = await apiFetchWithTimeout(path, { body });
  if (answer.data === null) throw new Error(`No answer from ${path}`);
  const classified = classifyAnswer(answer);
  const { data } = answer.fromDummy ? unwrap(answer.data) : { data: null, ...classified };
  return { data: readRecord(data), fromDummy: classified.is === "silent" };
}
