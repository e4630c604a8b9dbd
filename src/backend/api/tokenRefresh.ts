import { readRecord, readText } from "../../base/reading";
import {
  applyRefreshedTokens,
  getRefreshToken,
  getSession,
  getSignInMark,
} from "../../session/session";
import { ApiPath } from "./apiPath";
import { apiPost } from "./verbs";

/** By sign-in: a renewal that outlives its session must neither help nor harm the next one. */
const underWay = new Map<string | null, Promise<boolean>>();

/**
 * Gets new tokens for the session without asking anybody. Whoever needs them at the same time shares
 * one request, since the backend takes each refresh token once.
 */
export function refreshTokens(): Promise<boolean> {
  const signIn = getSignInMark();
  const shared = underWay.get(signIn);
  if (shared) return shared;
  const renewal = refresh(signIn)
    .catch(() => false)
    .finally(() => underWay.delete(signIn));
  underWay.set(signIn, renewal);
  return renewal;
}

async function refresh(signIn: string | null): Promise<boolean> {
  const refreshToken = await getRefreshToken();
  const session = getSession();
  if (refreshToken === "" || !session || session.offline || signIn !== getSignInMark())
    return false;
  const userId = session.userId?.trim();
  const username = session.username?.trim();
  const response = await apiPost(ApiPath.terminalRefresh, { refreshToken });
  const { data } = readRecord(await response.json());
  if (!response.ok || signIn !== getSignInMark()) return false;
  const tokens = readRecord(data);
  return applyRefreshedTokens({
    accessToken: readText(tokens.accessToken),
    refreshToken: readText(tokens.refreshToken),
    userId,
    username,
  });
}
