import { createCachedRequest } from "../../base/createCachedRequest";
import { requestWithTimeout } from "../../base/withTimeout";
import { readNetworkState } from "../../platform/network";
import { getTerminal } from "../../session/binding";
import { ApiPath } from "../api/apiPath";
import { classifySignInAnswer } from "../api/classifyAnswer";
import { apiPost } from "../api/httpRequests";
import { isOnlineMode } from "../api/requestResult";

/**
 * Whether the device has a network, so that a request can be tried. True if the device can't tell.
 */
export async function isNetworkUp(): Promise<boolean> {
  try {
    return (await readNetworkState()).isConnected !== false;
  } catch {
    return true;
  }
}

/**
 * Whether the backend can be reached. Rejects if the device can't tell the state of its network.
 *
 * With internet access, the backend counts as reachable without being asked. Without it, a request
 * to the backend decides, because a backend in the shop's own network works without the internet.
 */
export async function checkBackendReachable(): Promise<boolean> {
  const { isConnected = true, isInternetReachable = true } = await readNetworkState();
  return isConnected && (isInternetReachable || (await isBackendAnswering()));
}

/** How long to wait for the backend's answer. In the shop's own network it takes much less. */
const ANSWER_TIMEOUT_MS = 2000;
/**
 * How long an answer is used again. Several screens can be open, and each checks every 15 seconds:
 * one request is enough for all of them.
 */
const REUSE_MS = 14_000;

const isBackendAnswering = createCachedRequest(async () => {
  if (!isOnlineMode()) return false;
  const { branchId } = getTerminal();
  const sendRequest = async (signal: AbortSignal) => {
    const response = await apiPost(ApiPath.checkBranch, { branchId }, { signal });
    const { ok, status } = response;
    return classifySignInAnswer({ ok, status, data: await response.json() }).is !== "silent";
  };
  return requestWithTimeout(sendRequest, ANSWER_TIMEOUT_MS).catch(() => false);
}, REUSE_MS);
