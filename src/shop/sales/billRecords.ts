import type { SalePayload } from "../../backend/outbox/entries";
import type { SaleColumn } from "../../base/db/schema";
import { readCount, readName, readText, readWhole } from "../../base/reading";
import { roundHalfUp } from "../../base/rounding";
import { whatCounts } from "../../base/whatCounts";
import { parseCustomerId } from "../members/memberIdentity";

/**
 * What a bill carries from the cashier to its payment, the sale and the receipt: three records, handed on whole.
 * A new field is written here, and the compiler says where else it has to be known.
 */
export type BillRecords = { guests: Guests; charges: Charges; delivery: Delivery };

export type Guests = {
  /** A name, a remark or how many guests there are. */
  customer: string;
  memberId: string;
  /** The backend's number of the member, who gets no points without it. */
  customerId: number | null;
};

/** What is paid on top of the dishes. */
export type Charges = {
  service: number;
  /** Contained in the prices of the dishes. */
  tax: number;
  /** The fee of a platform order. */
  feeQEL: number;
  packaging: number;
  /** Negative when the bill was rounded down. */
  rounding: number;
};

export type Delivery = {
  /** The fee before its voucher. */
  ongkir: number;
  /** What the voucher takes off it. */
  ongkirCut: number;
};

/** Both one by one, as screens hand them to each other. What doesn't count is left out. */
export type BillFields = Partial<Charges & Delivery>;

export type GuestFields = Partial<Omit<Guests, "customerId">> & { customerId?: number | string };

export function readGuests(fields: GuestFields): Guests {
  return {
    customer: readName(fields.customer),
    memberId: readText(fields.memberId).trim(),
    customerId: parseCustomerId(fields.customerId),
  };
}

/** The rounding alone may be negative. */
export function readCharges(fields: Partial<Record<keyof Charges, unknown>>): Charges {
  return eachCharge((name) => (name === "rounding" ? readWhole : readCount)(fields[name]));
}

export function readDelivery(fields: Partial<Delivery>): Delivery {
  return { ongkir: readCount(fields.ongkir), ongkirCut: readCount(fields.ongkirCut) };
}

/** How the charges are called in the sale's record, in its header's row, and by the backend if it is told. */
const NAMES = {
  service: { sale: "serviceTotal", column: "serviceCharge", payload: "serviceTotal" },
  tax: { sale: "vatTotal", column: "tax", payload: "vatTotal" },
  feeQEL: { sale: "feeQEL", column: "platformFee", payload: "platformFee" },
  packaging: { sale: "packagingFee", column: "packaging", payload: null },
  rounding: { sale: "rounding", column: "rounding", payload: "rounding" },
} as const satisfies Record<keyof Charges, Named>;

type Named = { sale: string; column: SaleColumn; payload: keyof SalePayload | null };
const CHARGES = Object.entries(NAMES) as [keyof Charges, Named][];

export function eachCharge<T>(readFrom: (name: keyof Charges) => T): Record<keyof Charges, T> {
  const values = CHARGES.map(([name]) => [name, readFrom(name)]);
  return Object.fromEntries(values) as Record<keyof Charges, T>;
}

export const CHARGE_COLUMNS = eachCharge((name): SaleColumn => NAMES[name].column);
/** Those of which the backend is told, and tells other devices. */
export const TOLD_COLUMNS = CHARGES.flatMap(([, { column, payload }]) => (payload ? column : []));

/** What is added to the dishes and has a row of its own wherever a bill is laid out, in this order. */
export type Fee = Exclude<keyof Charges, "tax" | "rounding">;
export const FEES = CHARGES.map(([name]) => name).filter(
  (name): name is Fee => name !== "tax" && name !== "rounding",
);

/** What the charges add to the dishes. */
export function sumOfCharges(charges: Partial<Charges>): number {
  return FEES.reduce((sum, name) => sum + (charges[name] ?? 0), charges.rounding ?? 0);
}

type ChargesOfSale = { [Name in keyof Charges as (typeof NAMES)[Name]["sale"]]?: number };

/** The fields that a sale's record has of them. */
export type SaleFields = GuestFields & ChargesOfSale & Partial<Delivery>;

export function toSaleFields({ guests, charges, delivery }: BillRecords): SaleFields {
  const named = CHARGES.map(([name, { sale }]) => [sale, charges[name]]);
  return whatCounts({ ...guests, ...Object.fromEntries(named), ...delivery });
}

export function chargesOfSale(sale: SaleFields): Charges {
  return eachCharge((name) => readWhole(sale[NAMES[name].sale]));
}

/** For the row of a sale's header. */
export function chargeColumns(charges: Charges): Record<string, number> {
  return Object.fromEntries(CHARGES.map(([name, { column }]) => [column, charges[name]]));
}

/** As for the charges. */
const GUEST_NAMES: Readonly<Record<keyof Guests, Omit<Named, "sale">>> = {
  customer: { column: "customerName", payload: "customer" },
  memberId: { column: "memberId", payload: null },
  customerId: { column: "customerId", payload: "customerId" },
};
const GUESTS = Object.entries(GUEST_NAMES) as [keyof Guests, Omit<Named, "sale">][];

export function guestColumns(guests: Guests): Record<string, string | number | null> {
  return Object.fromEntries(GUESTS.map(([name, { column }]) => [column, guests[name] || null]));
}

export function guestsForBackend(sale: SaleFields): Partial<SalePayload> {
  const guests = readGuests(sale);
  const told = GUESTS.flatMap(([name, { payload }]) => (payload ? [[payload, guests[name]]] : []));
  return whatCounts(Object.fromEntries(told));
}

/** `head`: the row of a sale's header, with its `ongkirCut` where that was asked for. */
export function readHead(head: Readonly<Record<string, unknown>>): BillRecords {
  return {
    guests: readGuests(
      Object.fromEntries(GUESTS.map(([name, { column }]) => [name, head[column]])),
    ),
    charges: readCharges(eachCharge((name) => head[CHARGE_COLUMNS[name]])),
    delivery: readDelivery(head),
  };
}

/** A service or a tax of 0 is told too, where it is known. */
export function chargesForBackend(sale: SaleFields) {
  const { serviceTotal, vatTotal } = sale;
  const amounts: Readonly<Record<string, unknown>> = {
    ...whatCounts(sale),
    serviceTotal,
    vatTotal,
  };
  return Object.fromEntries(
    CHARGES.flatMap(([, { sale: field, payload }]) => {
      const amount = amounts[field];
      return payload && amount !== undefined ? [[payload, roundHalfUp(Number(amount))]] : [];
    }),
  ) as Partial<Record<ToldCharge, number>>;
}

type ToldCharge = NonNullable<(typeof NAMES)[keyof Charges]["payload"]>;
