import { type JsonRecord, readRecord } from "../../base/reading";
import { unwrap } from "./answers";
import { apiFetchInTime } from "./apiFetch";

export type OlderAnswer = {
  data: JsonRecord;
  /** Made up, since the backend didn't answer in time. */
  fromDummy: boolean;
};

/**
 * Asks one of the older routes. It rejects when there is no answer at all, not even a made-up one, as
 * on a device without a server.
 */
export async function askOlderRoute(path: string, body: JsonRecord): Promise<OlderAnswer> {
  const answer = await apiFetchInTime(path, { body });
  if (answer.data === null) throw new Error(`No answer from ${path}`);
  // What stands beside the data of a refusal is about the refusal.
  const data = answer.ok ? unwrap(answer.data).data : readRecord(answer.data).data;
  return { data: readRecord(data), fromDummy: answer.fromDummy };
}
