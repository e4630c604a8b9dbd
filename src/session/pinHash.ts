import { sha256 } from "@noble/hashes/sha2.js";
import { bytesToHex } from "@noble/hashes/utils.js";
import { logAndReturn } from "../base/failures";
import { randomHex } from "../base/ids";
import { nativePinHasher } from "../platform/nativePinHasher";

/**
 * The hash of a PIN, with which a typed PIN can be checked. It must be kept secret: PINs are so
 * short that somebody who has the hash could find the PIN by trying all.
 */
export type PinRecord = {
  v: 1;
  /** The number of hash rounds after the first one. */
  iter: number;
  salt: string;
  hash: string;
  /** ISO time. */
  updatedAt: string;
  /** The version number of the PIN in the backend; missing if unknown. */
  pinVersion?: number;
};

const ROUNDS = 2000;

export function hashPin(
  pin: string,
  salt: string = randomHex(16),
): Pick<PinRecord, "salt" | "hash" | "iter"> {
  return { salt, hash: hashInRounds(pin, salt, ROUNDS), iter: ROUNDS };
}

export function verifyPinHash(pin: string, record: PinRecord | null): boolean {
  if (!record?.salt || !record.hash || !(record.iter > 0)) return false;
  return isSameText(hashInRounds(pin, record.salt, record.iter), record.hash);
}

/**
 * Computes the hash in many rounds. On a tablet, this takes up to a second in JavaScript, and some
 * hundredths of a second in the native module.
 */
function hashInRounds(pin: string, salt: string, rounds: number): string {
  try {
    const hash = nativePinHasher?.hash(pin, salt, rounds);
    if (typeof hash === "string") return hash;
  } catch (error) {
    logAndReturn("hash a PIN with the native module")(error);
  }
  let hash = digest(`${salt}:${pin}`);
  for (let i = 1; i <= rounds; i += 1) hash = digest(`${hash}:${pin}:${i}`);
  return hash;
}

/**
 * Uses only the low byte of each character. All stored hashes were made this way, so it can't be
 * changed.
 */
function digest(text: string): string {
  return bytesToHex(sha256(Uint8Array.from({ length: text.length }, (_, i) => text.charCodeAt(i))));
}

/** Compares two texts. The time that this takes doesn't reveal where they differ. */
function isSameText(a: string, b: string): boolean {
  if (a.length !== b.length) return false;
  let difference = 0;
  for (let i = 0; i < a.length; i += 1) difference |= a.charCodeAt(i) ^ b.charCodeAt(i);
  return difference === 0;
}
