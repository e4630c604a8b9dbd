/** Converts printed documents between texts, bytes and base64. */

/** Joins texts and bytes into one array. Each character of a text becomes one byte. */
export function joinBytes(parts: readonly (string | Uint8Array)[]): Uint8Array {
  return Uint8Array.from(
    parts.flatMap((part) =>
      typeof part === "string" ? Array.from(part, (char) => char.charCodeAt(0)) : [...part],
    ),
  );
}

export function toBase64(bytes: Uint8Array): string {
  return btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(""));
}

/** Decodes base64. White space and missing padding are allowed; any other mistake throws. */
export function fromBase64(text?: string | null): Uint8Array {
  const digits = (text ?? "").replace(/\s/g, "");
  if (/[^A-Za-z0-9+/=]/.test(digits)) throw new Error("fromBase64: karakter bukan base64");
  const length = digits.replace(/=+$/, "").length;
  if (length % 4 === 1) throw new Error("fromBase64: panjang base64 tak valid");
  return joinBytes([atob(digits.slice(0, length).padEnd(Math.ceil(length / 4) * 4, "="))]);
}

export function toHex(bytes: Uint8Array): string {
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, "0")).join("");
}
