/**
 * Creates an id that sorts by its time of creation (a version 7 UUID). Ids of the same millisecond
 * aren't sorted.
 */
export function uuidv7(): string {
  const now = Date.now();
  const random = randomBytes(10);
  const bytes = new Uint8Array(16);
  for (let i = 0; i < 6; i += 1) bytes[i] = Math.floor(now / 2 ** (40 - 8 * i));
  bytes.set(random, 6);
  bytes[6] = 0x70 | ((random[0] ?? 0) & 0x0f);
  bytes[8] = 0x80 | ((random[2] ?? 0) & 0x3f);
  const hex = toHex(bytes);
  return [
    hex.slice(0, 8),
    hex.slice(8, 12),
    hex.slice(12, 16),
    hex.slice(16, 20),
    hex.slice(20),
  ].join("-");
}

let lastMs = 0;

/**
 * Returns the current time in milliseconds, or a slightly later one: no two calls since the start
 * of the app return the same time. So the result can be used as an id on this device.
 */
export function uniqueTimestamp(): number {
  lastMs = Math.max(Date.now(), lastMs + 1);
  return lastMs;
}

export function randomHex(digits: number): string {
  return toHex(randomBytes(Math.ceil(digits / 2))).slice(0, digits);
}

function toHex(bytes: Uint8Array): string {
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, "0")).join("");
}

function randomBytes(count: number): Uint8Array {
  const bytes = new Uint8Array(count);
  if (globalThis.crypto?.getRandomValues) return globalThis.crypto.getRandomValues(bytes);
  console.warn(
    "[uuidv7] sumber acak aman tidak tersedia, memakai cadangan acak biasa (non-kriptografis).",
  );
  return bytes.map(() => Math.floor(Math.random() * 256));
}
