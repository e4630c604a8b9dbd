/** Documents on their way to a printer: as bytes, and as base64 where only text can travel. */

/** Joins what a document is made of. Each character of a text is one byte. */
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

/** White space and a missing padding do no harm; anything else that isn't base64 throws. */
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
