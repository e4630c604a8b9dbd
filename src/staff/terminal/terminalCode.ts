import { readText } from "../../base/reading";

/** The form of a terminal's short code, which is printed on receipts and sent to the backend. */
export const TERMINAL_CODE_RE = /^[A-Z0-9]{1,8}$/;

/** Returns a typed terminal code as it is stored: trimmed and in capitals. */
export function normalizeTerminalCode(value?: unknown): string {
  return readText(value).trim().toUpperCase();
}
