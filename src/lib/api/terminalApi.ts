import { ApiPath } from "../../config/apiPath";
import { unwrap } from "./answers";
import { type ApiResult, apiFetch } from "./apiFetch";
import { getApiMode } from "./apiMode";
import { readRecord, readText } from "./reading";

/** The backend's routes for branches and terminals. Failures come back as values. */

export type TerminalApiResult<T> =
  | { ok: true; data: T; fromDummy: boolean }
  | {
      ok: false;
      /** `need_be`: this device has no backend. `offline`: it has one that didn't do as asked. */
      reason: "need_be" | "offline";
      /** The HTTP status; 0 when nothing was sent. */
      status: number;
      fromDummy: boolean;
    };

export type BranchInfo = { id: string; name: string };

export async function fetchMyBranches(): Promise<TerminalApiResult<{ branches: BranchInfo[] }>> {
  const answer = await apiFetch(ApiPath.branches, { method: "GET" });
  if (!answer.ok || answer.fromDummy) return failure(answer);
  const { data } = unwrap(answer.data);
  const list = Array.isArray(data) ? data : readRecord(data).branches;
  const branches = (Array.isArray(list) ? list : []).map(readBranch).filter(({ id }) => id !== "");
  return { ok: true, data: { branches }, fromDummy: false };
}

function readBranch(entry: unknown): BranchInfo {
  const { id, branchId, name, branchName } = readRecord(entry);
  return { id: readText(id ?? branchId), name: readText(name ?? branchName) };
}

function failure({ status, fromDummy }: ApiResult): TerminalApiResult<never> {
  const reason = getApiMode() === "local" ? "need_be" : "offline";
  return { ok: false, reason, status, fromDummy };
}
