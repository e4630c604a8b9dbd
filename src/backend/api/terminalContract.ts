/** Calls the terminal routes for a device that may not belong to a branch yet. */

import {
  firstNonNull,
  isDecimalId,
  type JsonRecord,
  readList,
  readRecord,
  readText,
} from "../../base/reading";
import type { TerminalTag } from "../../session/device/terminalTag";
import { getSessionToken } from "../../session/session";
import { hasSucceeded, unwrap } from "./answers";
import { fillPath } from "./apiPath";
import { classifySignInAnswer } from "./classifyAnswer";
import {
  type ContractResponse,
  getFromTerminalRoute,
  postToTerminalRoute,
  postWithoutSession,
} from "./contractRequest";
import {
  type BranchInfo,
  findListIn,
  readBranch,
  readTag,
  readTerminal,
  type TerminalApiResult,
  type TerminalInfo,
  toTerminalResult,
} from "./terminalApi";

export { getDeviceId as getContractDeviceId } from "../../session/device/deviceId";
export * from "./contractGrant";
export {
  contractBase,
  isContractConfigured,
  postWithoutSession,
  terminalEventsUrl,
} from "./contractRequest";

/**
 * Fetches the branches that the device can choose from, leaving out entries without an id. The
 * list is empty after a failure too, so check `ok` before concluding that there are no branches.
 */
export async function fetchBranches(): Promise<{
  ok: boolean;
  offline: boolean;
  branches: BranchInfo[];
}> {
  const { list, ...outcome } = await fetchList("/branches", "branches");
  return { ...outcome, branches: list.map(readBranch).filter(({ id }) => id !== "") };
}

/**
 * Fetches a branch's terminals. Entries without an id stay in the list with an empty `terminalId`.
 * Unlike `fetchBranchTerminals`, a failure never brings built-in terminals, only an empty list.
 */
export async function fetchTerminals(
  branchId: string,
): Promise<{ ok: boolean; offline: boolean; terminals: TerminalInfo[] }> {
  const path = fillPath("/branches/{id}/terminals", { id: branchId });
  const { list, ...outcome } = await fetchList(path, "terminals");
  return { ...outcome, terminals: list.map(readTerminal) };
}

/**
 * Fetches a list that is either the whole content of the answer or its field `member`.
 */
async function fetchList(path: string, member: string) {
  const { ok, offline, data } = await getFromTerminalRoute(path);
  const list = hasSucceeded(ok, data) ? findListIn(unwrap(data).data, member) : undefined;
  // An accepted answer without a list counts as failed, whereas an empty list is a success.
  return { ok: Array.isArray(list), offline, list: readList(list) };
}

/**
 * What a sign-in at a terminal returns. Texts that the backend leaves out are empty.
 */
type ContractLogin = {
  userId: string;
  role: string;
  branches: BranchInfo[];
  terminals: TerminalInfo[];
  tag: TerminalTag | "";
  authKey: string;
  grantExpiresAt: string;
  sessionId: string;
  /**
   * Taken from `authToken`, `token` or `authKey`, in this order, so it can equal the `authKey`
   * above.
   */
  authToken: string;
  /** The id of the user who was signed out by this sign-in; empty if there is none. */
  tookOverKickedUserId: string;
  /**
   * True only if the backend sends the boolean `true`; the text "true" gives false. The same goes
   * for `terminalPinVerified`.
   */
  pinRequired: boolean;
  terminalPinVerified: boolean;
};

/**
 * Signs in at a terminal without an existing session. The reader never reports missing data, so
 * every accepted answer gives `ok: true`, even with an empty `authToken`. Failures carry neither
 * the backend's error code nor its message.
 */
export async function terminalLogin(
  body: Readonly<JsonRecord>,
): Promise<TerminalApiResult<ContractLogin>> {
  return toTerminalResult(
    await postWithoutSession("api/v1/auth/terminal-login", { body }),
    (data) => ({
      userId: readText(data.userId),
      role: readText(data.role),
      branches: readList(data.branches).map(readBranch),
      terminals: readList(data.terminals).map(readTerminal),
      tag: readTag(data.tag),
      authKey: readText(data.authKey),
      grantExpiresAt: readText(readRecord(data.grant).expiresAt),
      sessionId: readText(firstNonNull(data, "sessionId", "session_id")),
      authToken: readText(firstNonNull(data, "authToken", "token", "authKey")),
      tookOverKickedUserId: readText(readRecord(data.tookOver).kickedUserId ?? data.kickedUserId),
      pinRequired: data.pinRequired === true,
      terminalPinVerified: data.terminalPinVerified === true,
    }),
  );
}

/**
 * Sets a new PIN for a user, with the token of the current session. The path takes the id or
 * username as it is, but the body has to name which of the two it is.
 */
export async function requestPinReset(request: {
  userIdOrUsername: string;
  merchantId: string;
  newPin: string;
}): Promise<Omit<ContractResponse, "data">> {
  const user = request.userIdOrUsername.trim();
  const answer = await postToTerminalRoute(
    fillPath("/staff/{id}/pin-reset", { id: user }),
    {
      merchantId: request.merchantId.trim(),
      pin: request.newPin,
      ...(isUserId(user) ? { userId: user } : { username: user }),
    },
    { token: getSessionToken() },
  );
  const { is, status } = classifySignInAnswer(answer);
  // The status is 0 without `offline` if the user id was invalid and nothing was sent. That counts
  // as a refusal.
  const isUnanswered = is === "silent" && status !== 0;
  // `offline` covers a lost connection and also an answer that has a status but can't be used. A
  // real refusal leaves both `ok` and `offline` false.
  return { ok: is === "taken", offline: answer.offline || isUnanswered, status };
}

/**
 * Tells an id from a username by its form alone: "u_7" passes by its prefix and "0042" by its
 * digits, while "bima2" fits no pattern and is sent as a username.
 */
function isUserId(user: string): boolean {
  const uuid = /^[0-9a-f]{8}-([0-9a-f]{4}-){3}[0-9a-f]{12}$/i;
  return /^u[-_]/i.test(user) || isDecimalId(user) || uuid.test(user);
}
