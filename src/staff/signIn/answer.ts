/** What the backend's answers to a sign-in hold. */

import { firstNonNull, type JsonRecord, readList, readRecord, readText } from "../../base/reading";

export type LoginBranch = { id: string; name: string };

export type LoginTerminal = {
  id: string;
  code: string;
  name: string;
  tag: string;
  /** The branch that the terminal belongs to; empty when it isn't said. */
  merchantId: string;
};

export function userIdOf(answer: JsonRecord): string {
  return textOf(answer, "userId", "user_id");
}

/** The access token, or what serves as one. */
export function tokenOf(answer: JsonRecord): string {
  return textOf(answer, "authToken", "token", "authKey");
}

export function refreshTokenOf(answer: JsonRecord): string {
  return textOf(answer, "refreshToken", "refresh_token");
}

/** The terminal signed in to, as far as the answer names it. */
export function terminalOf(answer: JsonRecord): { id: string; code: string; tag: string } {
  const terminal = readRecord(answer.terminal);
  const { terminalId, terminalCode, tag } = terminal;
  return { id: readText(terminalId), code: readText(terminalCode), tag: readText(tag) };
}

/** Where the staff PIN is checked and the readiness asked: not always the terminal of the binding. */
export function verifyingTerminalOf(answer: JsonRecord): string {
  return terminalOf(answer).id || readText(readRecord(answer.grant).terminalId);
}

/** Whose session on the terminal this sign-in has ended. */
export function kickedUserOf(answer: JsonRecord): string {
  return readText(readRecord(answer.tookOver).kickedUserId ?? answer.kickedUserId).trim();
}

export function tookTerminalOver(answer: JsonRecord): boolean {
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

/** With a branch: its terminals, and those that belong to none. */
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
