import type { SalePayload } from "../../backend/outbox/entries";
import type { SaleColumn } from "../../base/db/schema";
import { readCount, readName, readText, readWhole } from "../../base/reading";
import { roundHalfUp } from "../../base/rounding";
import { withoutEmptyFields } from "../../base/withoutEmptyFields";
import { parseCustomerId } from "../members/memberIdentity";

/**
 * The guests, charges and delivery of a bill. They are passed on together from the cashier screen
 * to the payment, the sale and the receipt. To add a field, begin here: the compiler then shows
 * where else it is needed.
 */
export type GuestsAndCharges = { guests: Guests; charges: Charges; delivery: Delivery };

export type Guests = {
  /** A name, a remark or the number of guests. */
  customer: string;
  memberId: string;
  /**
   * The member's id in the backend, which books the points of a sale under it; null if it isn't
   * known.
   */
  customerId: number | null;
};

/**
 * The charges on a bill. They are added to the price of the dishes, except `tax`, which the prices
 * contain already.
 */
export type Charges = {
  service: number;
  /** The tax that the prices of the dishes contain. */
  tax: number;
  /** The fee for an order that came through a delivery platform. */
  feeQEL: number;
  packaging: number;
  /** What rounding adds to the total; negative if the total was rounded down. */
  rounding: number;
};

export type Delivery = {
  /** The delivery fee before a voucher lowers it. */
  ongkir: number;
  /** What the voucher takes off the delivery fee. */
  ongkirCut: number;
};

/**
 * The fees that the cashier types for a whole order. The order keeps them as they were typed. The
 * `Charges` and `Delivery` of its bill are calculated from them, and a guest's share may have only
 * a part.
 */
export type TypedFees = Pick<Charges & Delivery, "ongkir">;

/**
 * The charges and the delivery as single fields, as screens pass them on. Amounts of 0 are left
 * out.
 */
export type ChargeFields = Partial<Charges & Delivery>;

export type GuestFields = Partial<Omit<Guests, "customerId">> & { customerId?: number | string };

export function readGuests(fields: GuestFields): Guests {
  return {
    customer: readName(fields.customer),
    memberId: readText(fields.memberId).trim(),
    customerId: parseCustomerId(fields.customerId),
  };
}

/** Reads the charges from a record. Only the rounding can be negative. */
export function readCharges(fields: Partial<Record<keyof Charges, unknown>>): Charges {
  return mapCharges((name) => (name === "rounding" ? readWhole : readCount)(fields[name]));
}

export function readDelivery(fields: Partial<Delivery>): Delivery {
  return { ongkir: readCount(fields.ongkir), ongkirCut: readCount(fields.ongkirCut) };
}

/**
 * The names of each charge: in a `SaleInput`, in the table `tr_saleshead`, and in the sale's outbox
 * entry (null if the backend's sales don't have this charge).
 */
const CHARGE_NAMES = {
  service: { sale: "serviceTotal", column: "serviceCharge", payload: "serviceTotal" },
  tax: { sale: "vatTotal", column: "tax", payload: "vatTotal" },
  feeQEL: { sale: "feeQEL", column: "platformFee", payload: "platformFee" },
  packaging: { sale: "packagingFee", column: "packaging", payload: null },
  rounding: { sale: "rounding", column: "rounding", payload: "rounding" },
} as const satisfies Record<keyof Charges, FieldNames>;

type FieldNames = { sale: string; column: SaleColumn; payload: keyof SalePayload | null };
const CHARGE_ENTRIES = Object.entries(CHARGE_NAMES) as [keyof Charges, FieldNames][];

/** Builds a record with a value for each charge. */
export function mapCharges<T>(readFrom: (name: keyof Charges) => T): Record<keyof Charges, T> {
  const values = CHARGE_ENTRIES.map(([name]) => [name, readFrom(name)]);
  return Object.fromEntries(values) as Record<keyof Charges, T>;
}

export const CHARGE_COLUMNS = mapCharges((name): SaleColumn => CHARGE_NAMES[name].column);
/**
 * The columns of the charges that a sale from the backend has. It lacks some, such as the packaging
 * fee.
 */
export const PULLED_CHARGE_COLUMNS = CHARGE_ENTRIES.flatMap(([, { column, payload }]) =>
  payload ? column : [],
);

/**
 * A charge that is added to the price of the dishes. Bills show each of them in a row of its own,
 * in the sequence of `FEES`.
 */
export type Fee = Exclude<keyof Charges, "tax" | "rounding">;
export const FEES = CHARGE_ENTRIES.map(([name]) => name).filter(
  (name): name is Fee => name !== "tax" && name !== "rounding",
);

/**
 * What the charges add to the price of the dishes. The tax isn't added, because the prices contain
 * it.
 */
export function sumOfCharges(charges: Partial<Charges>): number {
  return FEES.reduce((sum, name) => sum + (charges[name] ?? 0), charges.rounding ?? 0);
}

type ChargesOfSale = { [Name in keyof Charges as (typeof CHARGE_NAMES)[Name]["sale"]]?: number };

/** The fields of a `SaleInput` for the guests, charges and delivery. */
export type SaleFields = GuestFields & ChargesOfSale & Partial<Delivery>;

export function toSaleFields({ guests, charges, delivery }: GuestsAndCharges): SaleFields {
  const named = CHARGE_ENTRIES.map(([name, { sale }]) => [sale, charges[name]]);
  return withoutEmptyFields({ ...guests, ...Object.fromEntries(named), ...delivery });
}

export function chargesOfSale(sale: SaleFields): Charges {
  return mapCharges((name) => readWhole(sale[CHARGE_NAMES[name].sale]));
}

/** The charges as columns of `tr_saleshead`. */
export function chargeColumns(charges: Charges): Record<string, number> {
  return Object.fromEntries(CHARGE_ENTRIES.map(([name, { column }]) => [column, charges[name]]));
}

/**
 * The names of each guest field: in the table `tr_saleshead`, and in the sale's outbox entry (null
 * if it isn't in there).
 */
const GUEST_NAMES: Readonly<Record<keyof Guests, Omit<FieldNames, "sale">>> = {
  customer: { column: "customerName", payload: "customer" },
  memberId: { column: "memberId", payload: null },
  customerId: { column: "customerId", payload: "customerId" },
};
const GUEST_ENTRIES = Object.entries(GUEST_NAMES) as [keyof Guests, Omit<FieldNames, "sale">][];

export function guestColumns(guests: Guests): Record<string, string | number | null> {
  return Object.fromEntries(
    GUEST_ENTRIES.map(([name, { column }]) => [column, guests[name] || null]),
  );
}

export function customerForOutbox(sale: SaleFields): Partial<SalePayload> {
  const guests = readGuests(sale);
  const payloadFields = GUEST_ENTRIES.flatMap(([name, { payload }]) =>
    payload ? [[payload, guests[name]]] : [],
  );
  return withoutEmptyFields(Object.fromEntries(payloadFields));
}

/**
 * Reads the guests, charges and delivery from a row of `tr_saleshead`. `ongkirCut` isn't a column:
 * add it to `head` if it is needed, as `querySaleHead` does.
 */
export function readGuestsAndCharges(head: Readonly<Record<string, unknown>>): GuestsAndCharges {
  return {
    guests: readGuests(
      Object.fromEntries(GUEST_ENTRIES.map(([name, { column }]) => [name, head[column]])),
    ),
    charges: readCharges(mapCharges((name) => head[CHARGE_COLUMNS[name]])),
    delivery: readDelivery(head),
  };
}

/**
 * The charges as fields of the sale's outbox entry. Service and tax are included even if they are
 * 0, but not if they are unknown.
 */
export function chargesForOutbox(sale: SaleFields) {
  const { serviceTotal, vatTotal } = sale;
  const amounts: Readonly<Record<string, unknown>> = {
    ...withoutEmptyFields(sale),
    serviceTotal,
    vatTotal,
  };
  return Object.fromEntries(
    CHARGE_ENTRIES.flatMap(([, { sale: field, payload }]) => {
      const amount = amounts[field];
      return payload && amount !== undefined ? [[payload, roundHalfUp(Number(amount))]] : [];
    }),
  ) as Partial<Record<OutboxCharge, number>>;
}

type OutboxCharge = NonNullable<(typeof CHARGE_NAMES)[keyof Charges]["payload"]>;
