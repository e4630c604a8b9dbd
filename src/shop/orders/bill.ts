import { uniqueTimestamp } from "../../base/ids";
import { readCount } from "../../base/reading";
import type { PosFlags } from "../posConfig/posBehavior";
import type { DeliveryFeeSchedule } from "../posConfig/posConfig";
import type { CartLine } from "../sales/cartLine";
import { defaultOngkirForMode } from "../sales/deliveryFee";
import { type CartLines, editLine } from "./lines";
import { NO_ORDER, type Order, type PricedOrder, withNewFields } from "./order";
import type { CashierParams } from "./params";

/** The order on the cashier screen. */
export type Bill = Order &
  PricedOrder & {
    /**
     * True if the cashier can't change the dishes. This is so for a saved bill that was opened
     * again, if the merchant doesn't allow changes to saved orders.
     */
    isLocked?: boolean;
    /**
     * The table or delivery fee that was removed when the sales mode changed. It comes back if the
     * cashier returns to the former mode.
     */
    aside?: Partial<Pick<Order, "table" | "ongkir">>;
  };

/**
 * What the cashier can do at this till. `modes`: the sales modes to choose from. `editOrder`:
 * whether saved orders can be changed. `customItems`: whether dishes can be added that aren't on
 * the menu.
 */
export type OrderOptions = { modes: readonly string[]; editOrder: boolean; customItems: boolean };

export function createEmptyBill({ modes }: Pick<OrderOptions, "modes">): Bill {
  return {
    ...NO_ORDER,
    lines: [],
    mode: modes[0] ?? "DINE IN",
    ongkir: defaultOngkirForMode("DINE IN"),
  };
}

/** Replaces the lines, unless the bill is locked. Use it for changes that the cashier makes. */
export function withLines<B extends Bill>(bill: B, lines: CartLines): B {
  return bill.isLocked ? bill : { ...bill, lines };
}

/**
 * Replaces the lines, even of a locked bill. Use it when dishes are moved or voided. If no line is
 * left, the bill loses its number and is no longer locked.
 */
export function replaceLines<B extends Bill>(bill: B, lines: CartLines): B {
  return lines.length > 0 ? { ...bill, lines } : { ...bill, lines, salesNum: "", isLocked: false };
}

/** Changes the guests' name as the cashier has typed it. A chosen member stays on the bill. */
export function setGuestName(bill: Bill, customer: string): Bill {
  return { ...bill, guests: { ...bill.guests, customer } };
}

const IN_SHOP_MODES = ["DINE IN", "IN STORE ORDER", "IN STORE SERVICE"];

/**
 * Changes the sales mode. A mode in the shop itself, such as "DINE IN", removes the delivery fee.
 * Any other mode removes the table. `aside` keeps the removed value, in case the cashier returns to
 * the former mode.
 */
export function changeMode(bill: Bill, mode: string): Bill {
  if (mode === bill.mode) return bill;
  const { aside } = bill;
  const table = bill.table || aside?.table || "";
  const ongkir = bill.ongkir || aside?.ongkir || 0;
  return IN_SHOP_MODES.includes(mode)
    ? { ...bill, mode, table, ongkir: 0, aside: { ongkir } }
    : { ...bill, mode, table: "", ongkir, aside: { table } };
}

export const changeTable = (bill: Bill, table: string): Bill => ({
  ...dropValuesOfFormerMode(bill),
  table,
});

/**
 * Forgets the table or delivery fee that was removed when the sales mode changed, so that it can't
 * come back any more. Call it when the order is saved or gets a table.
 */
export function dropValuesOfFormerMode(bill: Bill): Bill {
  const { aside, ...decided } = bill;
  return aside ? decided : bill;
}

/** True for "DINE IN" without a table, if the merchant requires one. */
export function lacksTable({ mode, table }: Bill, { requireTable }: PosFlags): boolean {
  return requireTable && mode === "DINE IN" && table.trim() === "";
}

/**
 * Sets the merchant's usual delivery fee on a bill that has no dishes yet. Take-away orders get it
 * too, but orders in the shop, such as "DINE IN", don't. Does nothing if the cashier has already
 * entered a fee.
 */
export function withUsualOngkir(bill: Bill, schedule: DeliveryFeeSchedule): Bill {
  const isUntouched = bill.lines.length === 0 && bill.ongkir === defaultOngkirForMode(bill.mode);
  const base = readCount(schedule.base);
  const isDelivered = !IN_SHOP_MODES.includes(bill.mode);
  return base > 0 && isUntouched && isDelivered ? { ...bill, ongkir: base } : bill;
}

/**
 * Changes the bill by the fields that another screen has passed, such as a table or a note. Missing
 * fields change nothing. The dishes of a locked bill stay as they are.
 */
export function applyRouteParams(bill: Bill, params: CashierParams, options: OrderOptions): Bill {
  const { mode, itemNote, customItem } = params;
  const linesWithNote = itemNote
    ? editLine(bill.lines, itemNote.id, { note: itemNote.note })
    : bill.lines;
  const lines =
    customItem && options.customItems
      ? [...linesWithNote, toCustomLine(customItem)]
      : linesWithNote;
  const newFields = { ...params, mode: options.modes.find((each) => each === mode) };
  return {
    ...bill,
    ...withNewFields(bill, newFields),
    lines: bill.isLocked ? bill.lines : lines,
  };
}

/**
 * Creates the bill that replaces the one on the cashier screen. It contains only what `params` say.
 * Returns null if `params` have no `loadItems`: they then only change the bill on the screen.
 */
export function createLoadedBill(params: CashierParams, options: OrderOptions): Bill | null {
  const { loadItems, itemNote, customItem, ...context } = params;
  if (!loadItems) return null;
  const isLocked = loadItems.length > 0 && !options.editOrder;
  const empty = { ...createEmptyBill(options), ongkir: 0 };
  return {
    ...applyRouteParams(empty, context, options),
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

function toCustomLine(item: NonNullable<CashierParams["customItem"]>): CartLine {
  const { name, price, qty, note, station } = item;
  return {
    id: `custom-${uniqueTimestamp()}`,
    name,
    basePrice: price,
    qty: Math.max(1, qty),
    modifiers: [],
    discount: 0,
    ...(note && { note }),
    ...(station && { station }),
  };
}
