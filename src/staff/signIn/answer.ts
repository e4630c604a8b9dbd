/** Reads the backend's answers to a sign-in. */

import { firstNonNull, type JsonRecord, readList, readRecord, readText } from "../../base/reading";

export type LoginBranch = { id: string; name: string };

export type LoginTerminal = {
  id: string;
  code: string;
  name: string;
  tag: string;
  /** The id of the terminal's branch; empty if the answer doesn't name it. */
  merchantId: string;
};

export function userIdOf(answer: JsonRecord): string {
  return textOf(answer, "userId", "user_id");
}

/** The access token, which backends send under different names. */
export function accessTokenOf(answer: JsonRecord): string {
  return textOf(answer, "authToken", "token", "authKey");
}

export function refreshTokenOf(answer: JsonRecord): string {
  return textOf(answer, "refreshToken", "refresh_token");
}

/** The terminal in the answer. Texts are empty if the answer doesn't have them. */
export function terminalOf(answer: JsonRecord): { id: string; code: string; tag: string } {
  const terminal = readRecord(answer.terminal);
  const { terminalId, terminalCode, tag } = terminal;
  return { id: readText(terminalId), code: readText(terminalCode), tag: readText(tag) };
}

/**
 * The id of the terminal for which the backend checks the staff PIN; empty if the answer names
 * none. It may differ from the terminal to which the device is bound.
 */
export function verifyingTerminalOf(answer: JsonRecord): string {
  return terminalOf(answer).id || readText(readRecord(answer.grant).terminalId);
}

/**
 * The id of the user whose session on the terminal was ended by this sign-in; empty if the answer
 * names none.
 */
export function kickedUserOf(answer: JsonRecord): string {
  return readText(readRecord(answer.tookOver).kickedUserId ?? answer.kickedUserId).trim();
}

export function hasTakenTerminalOver(answer: JsonRecord): boolean {
  return kickedUserOf(answer) !== "" || answer.wasKicked === true || answer.kicked === true;
}

export function normBranches(list: unknown): LoginBranch[] {
  return readList(list)
    .map(readRecord)
    .map((entry) => ({
      id: textOf(entry, "id", "branchId"),
      name: textOf(entry, "name", "branchName"),
    }))
    .filter(({ id }) => id !== "");
}

/**
 * Reads a list of terminals, without those that lack an id or a code. With `branchId`, only the
 * terminals of that branch, and those without a branch.
 */
export function normTerminals(list: unknown, branchId?: string): LoginTerminal[] {
  return readList(list)
    .map(readRecord)
    .map((entry) => ({
      id: textOf(entry, "terminalId", "id"),
      code: textOf(entry, "terminalCode", "code"),
      name: textOf(entry, "name"),
      tag: textOf(entry, "tag").trim().toLowerCase(),
      merchantId: textOf(entry, "merchantId", "merchant_id", "branchId"),
    }))
    .filter(({ id, code }) => id !== "" && code !== "")
    .filter(({ merchantId }) => !branchId || merchantId === "" || merchantId === branchId);
}

function textOf(record: JsonRecord, ...names: string[]): string {
  return readText(firstNonNull(record, ...names));
}
