import { readRecord, readText } from "../../base/reading";
import { requestWithTimeout, withTimeout } from "../../base/withTimeout";
import {
  applyRefreshedTokens,
  getRefreshToken,
  getSession,
  getSignInId,
} from "../../session/session";
import { hasSucceeded, isBackendAnswer } from "./answers";
import { ApiPath } from "./apiPath";
import { isTemporaryFailure } from "./backendReach";
import { apiPost } from "./httpRequests";

type Renewal =
  | "renewed"
  /** The tokens can't be renewed, for example because the backend refused. The session is over. */
  | "refused"
  /** There is no usable answer. The session may still be valid. */
  | "silent";

/**
 * How long a renewal may take. That is longer than its callers wait: the backend accepts each
 * refresh token only once, so the new tokens must not be missed.
 */
const RENEWAL_TIMEOUT_MS = 30_000;

/** The running renewals by sign-in, so that a late renewal doesn't affect the next session. */
const runningRenewals = new Map<string | null, Promise<Renewal>>();

/**
 * Renews the session's tokens without asking the user. Calls during a running renewal share its
 * request, because the backend accepts each refresh token only once. A caller waits 8 seconds at
 * most; new tokens that arrive within 30 seconds are still stored.
 */
export function refreshTokens(): Promise<Renewal> {
  const signIn = getSignInId();
  const renewal = runningRenewals.get(signIn) ?? startRenewal(signIn);
  return withTimeout(renewal).catch(() => "silent");
}

function startRenewal(signIn: string | null): Promise<Renewal> {
  const renewal = requestWithTimeout((signal) => refresh(signIn, signal), RENEWAL_TIMEOUT_MS)
    .catch((): Renewal => "silent")
    .finally(() => runningRenewals.delete(signIn));
  runningRenewals.set(signIn, renewal);
  return renewal;
}

async function refresh(signIn: string | null, signal: AbortSignal): Promise<Renewal> {
  const refreshToken = await getRefreshToken();
  const session = getSession();
  if (refreshToken === "" || !session || session.offline || signIn !== getSignInId())
    return "refused";
  const userId = session.userId?.trim();
  const username = session.username?.trim();
  const response = await apiPost(ApiPath.terminalRefresh, { refreshToken }, { signal });
  if (isTemporaryFailure(response.status)) return "silent";
  const body: unknown = await response.json();
  if (!isBackendAnswer(body)) return "silent";
  if (!hasSucceeded(response.ok, body) || signIn !== getSignInId()) return "refused";
  const tokens = readRecord(body.data);
  const isApplied = applyRefreshedTokens({
    accessToken: readText(tokens.accessToken),
    refreshToken: readText(tokens.refreshToken),
    userId,
    username,
  });
  return isApplied ? "renewed" : "refused";
}
