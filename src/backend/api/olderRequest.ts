import { type JsonRecord, readRecord } from "../../base/reading";
import { unwrap } from "./answers";
import { apiFetchInTime } from "./apiFetch";
import { judge } from "./verdict";

export type OlderAnswer = {
  data: JsonRecord;
  /** The backend hasn't judged: the data are made up, or none. */
  fromDummy: boolean;
};

/**
 * Asks one of the older routes. It rejects when there is no answer at all, not even a made-up one, as
 * on a device without a server.
 */
export async function askOlderRoute(path: string, body: JsonRecord): Promise<OlderAnswer> {
  const answer = await apiFetchInTime(path, { body });
  if (answer.data === null) throw new Error(`No answer from ${path}`);
  const verdict = judge(answer);
  const { data } = answer.fromDummy ? unwrap(answer.data) : { data: null, ...verdict };
  return { data: readRecord(data), fromDummy: verdict.is === "silent" };
}
