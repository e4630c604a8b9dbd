import { sha256 } from "@noble/hashes/sha2.js";
import { bytesToHex } from "@noble/hashes/utils.js";
import { noteFailure } from "../base/failures";
import { randomHex } from "../base/ids";
import { pinHasher } from "../platform/pinHasher";

/** What is kept of a PIN: enough to check one, not to read it. */
export type PinRecord = {
  v: 1;
  /** Rounds after the first digest. */
  iter: number;
  salt: string;
  hash: string;
  /** ISO time. */
  updatedAt: string;
  /** The backend's count of the user's PINs, when it has checked this one. */
  pinVersion?: number;
};

const ROUNDS = 2000;

export function hashPin(
  pin: string,
  salt: string = randomHex(16),
): Pick<PinRecord, "salt" | "hash" | "iter"> {
  return { salt, hash: chain(pin, salt, ROUNDS), iter: ROUNDS };
}

export function verifyPinHash(pin: string, record: PinRecord | null): boolean {
  if (!record?.salt || !record.hash || !(record.iter > 0)) return false;
  return isSameText(chain(pin, record.salt, record.iter), record.hash);
}

/** On a tablet, this takes up to a second in JavaScript, and some hundredths of a second in the native module. */
function chain(pin: string, salt: string, rounds: number): string {
  try {
    const hash = pinHasher?.hash(pin, salt, rounds);
    if (typeof hash === "string") return hash;
  } catch (error) {
    noteFailure("hash a PIN with the native module")(error);
  }
  let hash = digest(`${salt}:${pin}`);
  for (let i = 1; i <= rounds; i += 1) hash = digest(`${hash}:${pin}:${i}`);
  return hash;
}

/** Of each character only the low byte counts: records of all versions are made this way. */
function digest(text: string): string {
  return bytesToHex(sha256(Uint8Array.from({ length: text.length }, (_, i) => text.charCodeAt(i))));
}

/** Takes the same time wherever the texts differ. */
function isSameText(a: string, b: string): boolean {
  if (a.length !== b.length) return false;
  let difference = 0;
  for (let i = 0; i < a.length; i += 1) difference |= a.charCodeAt(i) ^ b.charCodeAt(i);
  return difference === 0;
}
