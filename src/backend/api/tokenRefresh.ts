import { readRecord, readText } from "../../base/reading";
import { requestWithTimeout, withTimeout } from "../../base/withTimeout";
import {
  applyRefreshedTokens,
  getRefreshToken,
  getSession,
  getSignInMark,
} from "../../session/session";
import { isDone, isOwnAnswer } from "./answers";
import { ApiPath } from "./apiPath";
import { isTroubled } from "./reach";
import { apiPost } from "./verbs";

type Renewal =
  | "renewed"
  /** The backend has judged, or there is nothing to renew with: the session is over. */
  | "refused"
  /** Nobody has judged anything. The session may be sound. */
  | "silent";

/** The backend takes each refresh token once, so an answer is worth waiting for longer than anybody does. */
const LATE_MS = 30_000;

/** By sign-in: a renewal that outlives its session must neither help nor harm the next one. */
const underWay = new Map<string | null, Promise<Renewal>>();

/**
 * Gets new tokens for the session without asking anybody. Whoever needs them shares one request until it has
 * ended, since the backend takes each refresh token once. An answer that comes after they have given up waiting
 * still counts.
 */
export function refreshTokens(): Promise<Renewal> {
  const signIn = getSignInMark();
  const renewal = underWay.get(signIn) ?? startRenewal(signIn);
  return withTimeout(renewal).catch(() => "silent");
}

function startRenewal(signIn: string | null): Promise<Renewal> {
  const renewal = requestWithTimeout((signal) => refresh(signIn, signal), LATE_MS)
    .catch((): Renewal => "silent")
    .finally(() => underWay.delete(signIn));
  underWay.set(signIn, renewal);
  return renewal;
}

async function refresh(signIn: string | null, signal: AbortSignal): Promise<Renewal> {
  const refreshToken = await getRefreshToken();
  const session = getSession();
  if (refreshToken === "" || !session || session.offline || signIn !== getSignInMark())
    return "refused";
  const userId = session.userId?.trim();
  const username = session.username?.trim();
  const response = await apiPost(ApiPath.terminalRefresh, { refreshToken }, { signal });
  if (isTroubled(response.status)) return "silent";
  const body: unknown = await response.json();
  if (!isOwnAnswer(body)) return "silent";
  if (!isDone(response.ok, body) || signIn !== getSignInMark()) return "refused";
  const tokens = readRecord(body.data);
  const isApplied = applyRefreshedTokens({
    accessToken: readText(tokens.accessToken),
    refreshToken: readText(tokens.refreshToken),
    userId,
    username,
  });
  return isApplied ? "renewed" : "refused";
}
