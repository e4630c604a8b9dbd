import { ApiPath } from "../../config/apiPath";
import { apiPost } from "../../config/verbs";
import { applyRefreshedTokens, getRefreshToken, getSession } from "../../session/session";
import { readRecord, readText } from "./reading";

let underWay: Promise<boolean> | undefined;

/**
 * Gets new tokens for the session without asking anybody. Whoever needs them at the same time shares
 * one request, since the backend takes each refresh token once.
 */
export function refreshTokens(): Promise<boolean> {
  underWay ??= refresh()
    .catch(() => false)
    .finally(() => {
      underWay = undefined;
    });
  return underWay;
}

async function refresh(): Promise<boolean> {
  const refreshToken = await getRefreshToken();
  const session = getSession();
  if (refreshToken === "" || !session || session.offline) return false;
  const userId = session.userId?.trim();
  const username = session.username?.trim();
  const response = await apiPost(ApiPath.terminalRefresh, { refreshToken });
  const { data } = readRecord(await response.json());
  if (!response.ok) return false;
  const tokens = readRecord(data);
  return applyRefreshedTokens({
    accessToken: readText(tokens.accessToken),
    refreshToken: readText(tokens.refreshToken),
    userId,
    username,
  });
}
