import { firstText, readRecord, readText } from "../base/reading";

/** What a merchant sells. This decides which sales modes the cashier can choose. */
export type MerchantType = "RESTAURANT" | "PRODUCT" | "SERVICE";

/**
 * Makes types and sales modes comparable: converts them to upper case, with "_" for blanks and
 * hyphens.
 */
export function toComparableText(value: unknown): string {
  return readText(value)
    .trim()
    .toUpperCase()
    .replace(/[\s-]+/g, "_");
}

export function normalizeMerchantType(value: unknown): MerchantType {
  switch (toComparableText(value)) {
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

/** The sales modes for each type of merchant, as the screen shows them. */
export const POS_MODES_BY_TYPE: Readonly<Record<MerchantType, readonly string[]>> = {
  RESTAURANT: ["DINE IN", "TAKE AWAY", "GOFOOD", "GRABFOOD", "SHOPEEFOOD"],
  PRODUCT: ["IN STORE ORDER", "TAKE AWAY"],
  SERVICE: ["IN STORE SERVICE"],
};

export function posModesFor(type: unknown): readonly string[] {
  return POS_MODES_BY_TYPE[normalizeMerchantType(type)];
}

export function isPosModeOffered(type: unknown, mode: unknown): boolean {
  return posModesFor(type).includes(readText(mode).trim().toUpperCase());
}

/** Whether the name of a sales mode contains a known word for delivery, such as "GOFOOD". */
export function isDeliveryChannelLabel(label: unknown): boolean {
  return /DELIVER|ANTAR|KURIR|OJEK|GOFOOD|GRABFOOD|SHOPEEFOOD/.test(toComparableText(label));
}

/** Reads the merchant's type from the answer to a sign-in; empty if the answer doesn't have it. */
export function readMerchantTypeFromLoginBody(body: unknown): string {
  const answer = readRecord(body);
  const { session, merchant, branch, terminal } = answer;
  const names = ["merchantType", "merchant_type", "merchanttype"];
  return firstText([answer, session, merchant, branch, terminal], names);
}
