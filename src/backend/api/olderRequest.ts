import { type JsonRecord, readRecord } from "../../base/reading";
import { PATIENT_TIMEOUT_MS, withTimeout } from "../../base/withTimeout";
import { unwrap } from "./answers";
import { apiFetch } from "./apiFetch";

export type OlderAnswer = {
  data: JsonRecord;
  /** Made up, since the backend didn't answer. */
  fromDummy: boolean;
};

/**
 * Asks one of the older routes. It rejects when there is no answer at all, not even a made-up one, as
 * on a device without a server.
 */
export async function askOlderRoute(path: string, body: JsonRecord): Promise<OlderAnswer> {
  const answer = await withTimeout(apiFetch(path, { body }), PATIENT_TIMEOUT_MS);
  const { data } = unwrap(answer.data);
  if (data === null) throw new Error(`No answer from ${path}`);
  return { data: readRecord(data), fromDummy: answer.fromDummy };
}
