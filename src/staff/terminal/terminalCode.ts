import { readText } from "../../base/reading";

/** The short code by which a terminal is known on receipts and towards the backend. */
export const TERMINAL_CODE_RE = /^[A-Z0-9]{1,8}$/;

/** A code as people type it, in the form in which it is kept. */
export function normalizeTerminalCode(value?: unknown): string {
  return readText(value).trim().toUpperCase();
}
