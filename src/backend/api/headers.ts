/** Headers hold ASCII characters alone: with any other in one, Android doesn't send the request. */

import { sha256 } from "@noble/hashes/sha2.js";
import { bytesToHex, utf8ToBytes } from "@noble/hashes/utils.js";

const FOREIGN = /[^\t -~]+/g;

/** Percent-encodes what a header can't hold; other values stay as they are. */
export function asciiHeaders(headers: Readonly<Record<string, string>>): Record<string, string> {
  return Object.fromEntries(
    Object.entries(headers).map(([name, value]) => [name, value.replace(FOREIGN, toPercents)]),
  );
}

const toPercents = (text: string) => bytesToHex(utf8ToBytes(text)).replace(/../g, "%$&");

/**
 * An idempotency key may contain a name, such as a table's. One that a header can't hold gives way to its hash: encoded,
 * it could be longer than a backend takes.
 */
export const asciiKey = (key: string): string =>
  key.search(FOREIGN) < 0 ? key : bytesToHex(sha256(utf8ToBytes(key))).slice(0, 32);
