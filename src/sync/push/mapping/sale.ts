/** Turns a queued sale into an order request for the backend. */

import { getCachedMerchantType } from "../../../backend/merchant/cachedMerchant";
import type { OutboxKind } from "../../../backend/outbox/outboxItem";
import { fillPlaceholders } from "../../../base/i18n/fillPlaceholders";
import { tr } from "../../../base/i18n/lookup";
import {
  type JsonRecord,
  readId,
  readList,
  readRecord,
  readText,
  readWhole,
} from "../../../base/reading";
import { roundHalfUp } from "../../../base/rounding";
import { normalizeMerchantType, toComparableText } from "../../../session/merchantType";
import { kitchenNote } from "../../../shop/kitchen/kitchenNote";
import { toGroupPaymentRequest } from "./groupPayment";

/** The order type of a sale that the backend can't take. */
export const UNSUPPORTED_ORDER_TYPE = "UNSUPPORTED";

const DELIVERY_MODES = /DELIVER|ANTAR|KURIR|OJEK|GOFOOD|GRABFOOD|SHOPEEFOOD|ONLINE/;

/**
 * Returns the backend's order type for a sales mode, or `UNSUPPORTED_ORDER_TYPE` if the backend
 * can't take it. `merchantType`: a restaurant, a shop or a service.
 */
export function krPosOrderType(
  mode: unknown,
  merchantType: unknown = getCachedMerchantType(),
): string {
  const name = toComparableText(mode);
  const isTakeaway = name === "TAKE_AWAY" || name === "TAKEAWAY";
  switch (normalizeMerchantType(merchantType)) {
    case "PRODUCT":
      if (name === "IN_STORE_ORDER" || name === "IN_STORE_PICKUP") return "IN_STORE_ORDER";
      return isTakeaway ? "TAKEAWAY" : UNSUPPORTED_ORDER_TYPE;
    case "SERVICE":
      return name === "IN_STORE_SERVICE" ? name : UNSUPPORTED_ORDER_TYPE;
    case "RESTAURANT":
      if (isTakeaway || DELIVERY_MODES.test(name)) return "TAKEAWAY";
      return /^(IN_STORE_(ORDER|PICKUP|SERVICE)|HOME_SERVICE)$/.test(name)
        ? UNSUPPORTED_ORDER_TYPE
        : "DINE_IN";
  }
}

/** Returns a message if the backend can't take sales of this mode, else null. */
export function orderTypeBlockReason(
  mode: unknown,
  merchantType: unknown = getCachedMerchantType(),
): string | null {
  if (krPosOrderType(mode, merchantType) !== UNSUPPORTED_ORDER_TYPE) return null;
  return fillPlaceholders(tr("sync.orderTypeUnsupported"), {
    mode: readText(mode).trim() || "?",
    type: normalizeMerchantType(merchantType),
  });
}

/**
 * Builds the request for a sale, or for one guest's payment of a split bill. Returns `unsupported`
 * with a message if the backend can't take this sales mode. Returns null if there is no such
 * request for the entry, for example because a sale has no dishes.
 */
export function toKrPosRequest(
  kind: OutboxKind,
  payload: JsonRecord,
  itemId: string,
): { path: string; body: JsonRecord } | { unsupported: string } | null {
  if (kind !== "order") return null;
  if (payload.op === "group-payment") return toGroupPaymentRequest(payload, itemId);
  const items = payload.op ? null : krPosItems(payload.items);
  if (!items) return null;
  const mode = payload.mode || payload.salesMode;
  const unsupported = orderTypeBlockReason(mode);
  if (unsupported !== null) return { unsupported };

  const clientId = readText(payload.client_id || payload.clientId).trim();
  const displayNo = readText(payload.salesNum).trim();
  const tableNumber = readText(payload.tableId).trim();
  const name = readText(payload.customer).trim().slice(0, 200);
  return {
    path: "api/merchant/orders/pos",
    body: {
      orderType: krPosOrderType(mode),
      items,
      ...(clientId && { clientId }),
      ...(displayNo && { displayNo }),
      ...(tableNumber && { tableNumber }),
      ...(name && { customer: { name } }),
    },
  };
}

/**
 * Converts the lines of a sale to the items of an order request. Returns null if there are none.
 */
export function krPosItems(lines: unknown): JsonRecord[] | null {
  const items = readList(lines).map((line) => toItem(readRecord(line)));
  return items.length > 0 ? items : null;
}

/**
 * Converts one line. The backend uses its own price for dishes of the menu. So their extras and
 * discounts are only sent as a text in the line's note. `withoutDiscount` removes the discount from
 * the notes that kitchens get, so it must know the form "disc-2000".
 */
function toItem(line: JsonRecord): JsonRecord {
  const quantity = Math.max(1, readWhole(line.qty));
  const modifiers = readList(line.modifiers).map(readRecord);
  const discount = readWhole(line.discount);
  const note = typeof line.note === "string" ? line.note.trim() : "";
  const menuId = readId(line.menuId);
  if (menuId) {
    const wish = kitchenNote(
      note,
      modifiers.map(({ name }) => readText(name)),
    );
    const words = [wish, discount > 0 ? `disc-${discount}` : ""].filter(Boolean).join("; ");
    return { type: "MENU", menuId, quantity, ...toNotesField(words), addons: [] };
  }
  const extras = modifiers.reduce((sum, { price }) => sum + readWhole(price), 0);
  const total = (readWhole(line.price) + extras) * quantity - discount;
  return {
    type: "CUSTOM",
    customName: (readText(line.name).trim() || "Item").slice(0, 200),
    customPrice: Math.max(0, roundHalfUp(total / quantity)),
    quantity,
    ...toNotesField(note),
    addons: [],
  };
}

const toNotesField = (text: string) => (text ? { notes: text.slice(0, 500) } : {});
