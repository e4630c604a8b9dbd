/**
 * Keeps header values to ASCII characters. Android doesn't send a request that has any other
 * character in a header.
 */

import { sha256 } from "@noble/hashes/sha2.js";
import { bytesToHex, utf8ToBytes } from "@noble/hashes/utils.js";

const INVALID_IN_HEADER = /[^\t -~]+/g;

/** Percent-encodes the characters that a header can't hold. */
export function toAsciiHeaders(headers: Readonly<Record<string, string>>): Record<string, string> {
  return Object.fromEntries(
    Object.entries(headers).map(([name, value]) => [
      name,
      value.replace(INVALID_IN_HEADER, percentEncode),
    ]),
  );
}

const percentEncode = (text: string) => bytesToHex(utf8ToBytes(text)).replace(/../g, "%$&");

/**
 * Makes an idempotency key that a header can hold. A key with characters outside ASCII, such as
 * those of a table's name, is replaced by its hash. Percent-encoded, the key could be too long for
 * the backend.
 */
export const toAsciiKey = (key: string): string =>
  key.search(INVALID_IN_HEADER) < 0 ? key : bytesToHex(sha256(utf8ToBytes(key))).slice(0, 32);
