/** Asks the backend what a voucher would take off a bill, before the bill is paid. */

import { ApiPath } from "../../backend/api/apiPath";
import { requestFromBackend } from "../../backend/api/classifyAnswer";
import {
  firstNonNull,
  isRecord,
  type JsonRecord,
  readCount,
  readId,
  readList,
  readRecord,
  readText,
  readWhole,
} from "../../base/reading";
import { IMMEDIATE_TIMEOUT_MS } from "../../base/withTimeout";
import { toComparableText } from "../../session/merchantType";

export type VoucherPreview = {
  ok: boolean;
  amount: number;
  label: string;
  /** The part of the bill to which the voucher applies. */
  eligibleSubtotal: number;
  /**
   * The total that the bill would have to reach, if the voucher was refused because the bill is too
   * low.
   */
  minSpend: number;
  /** The code in capitals. */
  code: string;
  /**
   * Why the backend refused the voucher: its text for the user, or else `error`, the error code.
   */
  message: string;
  error: string;
  offline: boolean;
  status: number;
};

/**
 * A line of the bill. `menuId` is 0 if the id of the dish isn't a number, as for a dish that the
 * cashier typed in.
 */
export type PreviewItem = { menuId: number; subtotal: number };

/**
 * Asks the backend what a voucher would take off. Without a usable answer, `offline` is true. If
 * the code, the subtotal or the items are missing, nothing is sent, and `ok` is false. Never
 * rejects.
 */
export async function validatePosVoucherPreview(
  code: string,
  subtotal: number,
  items: readonly PreviewItem[] | null,
  orderType?: string,
  customerEmail?: string,
): Promise<VoucherPreview> {
  const empty = { ...EMPTY_PREVIEW, code: code.trim().toUpperCase() };
  if (empty.code === "" || !(subtotal > 0) || !items?.length) return empty;
  const tillCustomerEmail = customerEmail?.trim();
  const body = {
    voucherCode: empty.code,
    subtotal: readWhole(subtotal),
    items: items.map((item) => ({
      menuId: readCount(item.menuId),
      subtotal: readCount(item.subtotal),
    })),
    orderType: orderType || "DINE_IN",
    ...(tillCustomerEmail && { tillCustomerEmail }),
  };
  const patienceMs = IMMEDIATE_TIMEOUT_MS;
  const answer = await requestFromBackend(ApiPath.merchantPosVoucherPreview, { body, patienceMs });
  const { status } = answer;
  if (answer.is === "silent") return { ...empty, offline: true, status };
  if (answer.is === "refused") {
    const { code: error, message, details } = answer;
    const minSpend = readCount(details.minOrderAmount);
    return { ...empty, minSpend, message: message || error, error, status };
  }
  const data = readRecord(answer.data);
  const amount = readWhole(data.discountAmount);
  return {
    ...empty,
    ok: amount > 0,
    amount,
    label: readText(data.label),
    eligibleSubtotal: readCount(data.eligibleSubtotal),
    status,
  };
}

const EMPTY_PREVIEW: Readonly<VoucherPreview> = {
  ok: false,
  amount: 0,
  label: "",
  eligibleSubtotal: 0,
  minSpend: 0,
  code: "",
  message: "",
  error: "",
  offline: false,
  status: 0,
};

const ORDER_TYPES: Readonly<Record<string, string>> = {
  "": "DINE_IN",
  TAKE_AWAY: "TAKEAWAY",
  GOFOOD: "DELIVERY",
  GRABFOOD: "DELIVERY",
  SHOPEEFOOD: "DELIVERY",
  SERVICE: "IN_STORE_SERVICE",
};

/** The backend's name for a sales mode, however its label is written. */
export function mapAppModeToKrOrderType(label: string): string {
  const mode = toComparableText(label);
  return ORDER_TYPES[mode] ?? mode;
}

/** The lines of a bill that aren't voided; null if there are none. */
export function mapSaleItemsToPreviewItems(lines: unknown): PreviewItem[] | null {
  const items = readList(lines)
    .filter(isRecord)
    .filter(({ voided }) => voided !== true)
    .map((line) => ({
      menuId: readId(firstNonNull(line, "menuId", "id")) ?? 0,
      subtotal: subtotalOf(line),
    }));
  return items.length > 0 ? items : null;
}

function subtotalOf(line: JsonRecord): number {
  const quantity = Math.max(1, readWhole(firstNonNull(line, "qty", "quantity")));
  const prices = readList(line.modifiers).map((modifier) => readWhole(readRecord(modifier).price));
  const unit = readWhole(firstNonNull(line, "basePrice", "price"));
  const gross = prices.reduce((sum, price) => sum + price, unit) * quantity;
  return Math.max(0, gross - readWhole(line.discount));
}
