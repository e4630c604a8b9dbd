import { askOnce } from "../../base/askOnce";
import { requestWithTimeout } from "../../base/withTimeout";
import { readNetworkState } from "../../platform/network";
import { getTerminal } from "../../session/binding";
import { ApiPath } from "../api/apiPath";
import { apiPost } from "../api/verbs";
import { judgeOutsider } from "../api/verdict";
import { isOnlineMode } from "../api/wire";

/** Whether the device has a network, so that a request is worth a try. One that can't tell has one. */
export async function isNetworkUp(): Promise<boolean> {
  try {
    return (await readNetworkState()).isConnected !== false;
  } catch {
    return true;
  }
}

/**
 * Whether the backend is within reach, as far as known. Rejects if the device can't tell.
 *
 * A device calls the internet reachable when a check of its own has passed. A backend in the shop's own network
 * needs no internet, so while only that check fails, the backend itself is asked.
 */
export async function isDeviceOnline(): Promise<boolean> {
  const { isConnected = true, isInternetReachable = true } = await readNetworkState();
  return isConnected && (isInternetReachable || (await isBackendAnswering()));
}

/** In its own network, the backend answers in a fraction of that. */
const ANSWER_MS = 2000;
/** Several screens may be open, and each looks every 15 seconds: one question serves all of them. */
const REUSE_MS = 14_000;

const isBackendAnswering = askOnce(async () => {
  if (!isOnlineMode()) return false;
  const { branchId } = getTerminal();
  const ask = async (signal: AbortSignal) => {
    const response = await apiPost(ApiPath.checkBranch, { branchId }, { signal });
    const { ok, status } = response;
    return judgeOutsider({ ok, status, data: await response.json() }).is !== "silent";
  };
  return requestWithTimeout(ask, ANSWER_MS).catch(() => false);
}, REUSE_MS);
