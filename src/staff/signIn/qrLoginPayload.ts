import { firstNonNull, isRecord, parseJson, readText } from "../../base/reading";

/** What the code on a staff card contains. `loginByQrCode` sends it to the backend. */
export type QrLoginPayload = { username: string; pin: string; terminalId?: string };

/** Reads the text of a scanned code. Returns null if it isn't that of a staff card. */
export function parseQrLoginPayload(text: string): QrLoginPayload | null {
  const payload = parseJson(text);
  if (!isRecord(payload) || Array.isArray(payload)) return null;
  const username = readText(firstNonNull(payload, "username", "user")).trim();
  const pin = readText(firstNonNull(payload, "pin", "password", "passcode"));
  const terminalId = readText(firstNonNull(payload, "terminalId", "terminal")).trim();
  if (username === "" || pin === "") return null;
  return { username, pin, ...(terminalId && { terminalId }) };
}
