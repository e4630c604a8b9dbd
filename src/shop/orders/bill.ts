import { uniqueMs } from "../../base/ids";
import { readCount } from "../../base/reading";
import type { PosFlags } from "../posConfig/posBehavior";
import type { DeliveryFeeSchedule } from "../posConfig/posConfig";
import type { CartLine } from "../sales/cartLine";
import { defaultOngkirForMode } from "../sales/deliveryFee";
import { type CartLines, editLine } from "./lines";
import { NO_ORDER, type Order, takeFields } from "./order";
import type { CashierParams } from "./params";

/** The order that the open cashier screen takes. */
export type Bill = Order & {
  lines: CartLines;
  /** A saved one, where the merchant lets nobody edit orders: its dishes stay as they are. */
  isLocked?: boolean;
  /** What counts in other modes alone: where its guests sit, and what a delivery costs. */
  aside?: Partial<Pick<Order, "table" | "ongkir">>;
};

/** What this till allows at the moment. */
export type Offer = { modes: readonly string[]; editOrder: boolean; customItems: boolean };

export function emptyBill({ modes }: Pick<Offer, "modes">): Bill {
  return {
    ...NO_ORDER,
    lines: [],
    mode: modes[0] ?? "DINE IN",
    ongkir: defaultOngkirForMode("DINE IN"),
  };
}

/** As somebody changes them, which a locked bill doesn't allow. */
export function withLines<B extends Bill>(bill: B, lines: CartLines): B {
  return bill.isLocked ? bill : { ...bill, lines };
}

/**
 * After dishes have moved or were given back. Without lines it is a new order, which takes any dish. The number goes
 * with what had it.
 */
export function replaceLines<B extends Bill>(bill: B, lines: CartLines): B {
  return lines.length > 0 ? { ...bill, lines } : { ...bill, lines, salesNum: "", isLocked: false };
}

/** As somebody types it. Whose member they are stays as it is. */
export function nameGuests(bill: Bill, customer: string): Bill {
  return { ...bill, guests: { ...bill.guests, customer } };
}

const SOLD_ON_THE_SPOT = ["DINE IN", "IN STORE ORDER", "IN STORE SERVICE"];

/**
 * Whoever eats here pays for no delivery, and whoever doesn't has no table. Both come back with the former mode, which
 * may have been left by mistake.
 */
export function changeMode(bill: Bill, mode: string): Bill {
  if (mode === bill.mode) return bill;
  const { aside } = bill;
  const table = bill.table || aside?.table || "";
  const ongkir = bill.ongkir || aside?.ongkir || 0;
  return SOLD_ON_THE_SPOT.includes(mode)
    ? { ...bill, mode, table, ongkir: 0, aside: { ongkir } }
    : { ...bill, mode, table: "", ongkir, aside: { table } };
}

export const changeTable = (bill: Bill, table: string): Bill => ({ ...decideMode(bill), table });

/** What counted in the former mode alone is over once the order is stored, or has a place in the new one. */
export function decideMode(bill: Bill): Bill {
  const { aside, ...decided } = bill;
  return aside ? decided : bill;
}

/** Some merchants want to know where guests sit before these are asked to pay. */
export function lacksTable({ mode, table }: Bill, { requireTable }: PosFlags): boolean {
  return requireTable && mode === "DINE IN" && table.trim() === "";
}

/** A new bill of a mode that is delivered begins with the merchant's fee, unless somebody has set one. */
export function withUsualOngkir(bill: Bill, schedule: DeliveryFeeSchedule): Bill {
  const isUntouched = bill.lines.length === 0 && bill.ongkir === defaultOngkirForMode(bill.mode);
  const base = readCount(schedule.base);
  const isDelivered = !SOLD_ON_THE_SPOT.includes(bill.mode);
  return base > 0 && isUntouched && isDelivered ? { ...bill, ongkir: base } : bill;
}

/** Takes over what another screen hands back. Fields that are absent change nothing. */
export function applyRouteParams(bill: Bill, params: CashierParams, offer: Offer): Bill {
  const { mode, itemNote, customItem } = params;
  const noted = itemNote ? editLine(bill.lines, itemNote.id, { note: itemNote.note }) : bill.lines;
  const lines = customItem && offer.customItems ? [...noted, toLine(customItem)] : noted;
  const handed = { ...params, mode: offer.modes.find((each) => each === mode) };
  return {
    ...bill,
    ...takeFields(bill, handed),
    lines: bill.isLocked ? bill.lines : lines,
  };
}

/**
 * The saved bill that is handed over, or a new one at its table; null when there is none. It takes nothing over
 * from the bill that was open.
 */
export function billToLoad(params: CashierParams, offer: Offer): Bill | null {
  const { loadItems, itemNote, customItem, ...context } = params;
  if (!loadItems) return null;
  const isLocked = loadItems.length > 0 && !offer.editOrder;
  const empty = { ...emptyBill(offer), ongkir: 0 };
  return {
    ...applyRouteParams(empty, context, offer),
    lines: loadItems.map(toLoadedLine),
    ...(isLocked && { isLocked }),
  };
}

function toLoadedLine(line: CartLine): CartLine {
  const { id, name, basePrice, qty, modifiers = [], discount = 0 } = line;
  const { agreedDiscount, note, station, voided } = line;
  return {
    id,
    name,
    basePrice,
    qty: Math.max(1, qty),
    modifiers,
    discount,
    ...(agreedDiscount && { agreedDiscount }),
    ...(note && { note }),
    ...(station && { station }),
    ...(voided && { voided }),
  };
}

function toLine(item: NonNullable<CashierParams["customItem"]>): CartLine {
  const { name, price, qty, note, station } = item;
  return {
    id: `custom-${uniqueMs()}`,
    name,
    basePrice: price,
    qty: Math.max(1, qty),
    modifiers: [],
    discount: 0,
    ...(note && { note }),
    ...(station && { station }),
  };
}
