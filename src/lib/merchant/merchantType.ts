import { isRecord, readRecord } from "../api/reading";

/** What a merchant sells decides which ways of selling a device offers. */
export type MerchantType = "RESTAURANT" | "PRODUCT" | "SERVICE";

/** How types and sales modes are compared: capitals, with "_" for blanks and hyphens. */
export function normalForm(value: unknown): string {
  return String(value ?? "")
    .trim()
    .toUpperCase()
    .replace(/[\s-]+/g, "_");
}

export function normalizeMerchantType(value: unknown): MerchantType {
  switch (normalForm(value)) {
    case "PRODUCT":
    case "PRODUK":
    case "RETAIL":
    case "BARANG":
      return "PRODUCT";
    case "SERVICE":
    case "SERVIS":
    case "JASA":
    case "LAYANAN":
      return "SERVICE";
    default:
      return "RESTAURANT";
  }
}

/** The type as the answer to a sign-in words it; the empty text when it names none. */
export function readMerchantTypeFromLoginBody(body: unknown): string {
  if (!isRecord(body)) return "";
  const places = [body, body.session, body.merchant, body.branch, body.terminal].map(readRecord);
  const texts = places.flatMap((place) => [
    place.merchantType,
    place.merchant_type,
    place.merchanttype,
  ]);
  return (
    texts.find((text): text is string => typeof text === "string" && !!text.trim())?.trim() ?? ""
  );
}
