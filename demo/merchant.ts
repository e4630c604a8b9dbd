import type { JsonRecord } from "../src/base/reading";
import { createBooks, type DemoBooks } from "./books";
import { type Branch, createBranches } from "./branches";
import { type CashRegister, createCashRegister } from "./cashRegister";
import { createChangeLog } from "./changes";
import { createCustomers, type DemoCustomer } from "./customers";
import { createDeliveries, type DemoDelivery } from "./deliveries";
import { createDemoEvents, type MerchantEvents } from "./events";
import { createFloor, type DemoFloor } from "./floor";
import { createReservations, type DemoReservation } from "./guests";
import { createCatalogue, type DemoCatalogue } from "./menu/catalogue";
import { FREMANTLE_MENU } from "./menu/fremantle";
import { KEMANG_MENU } from "./menu/kemang";
import { createOrders, type DemoOrder } from "./orders";
import type { DemoSession } from "./sessions";
import { createStaff, type StaffMember } from "./staff";

/** Something that a device has told the merchant, once for each idempotency key and address. */
export type Received = {
  method: string;
  path: string;
  key: string;
  body: JsonRecord;
  /** Of the terminal that the device says it is. */
  terminalCode: string;
  branchId: string;
  /** ISO time. */
  at: string;
  /** What it was told back. */
  answer: unknown;
};

export type Merchant = {
  name: string;
  type: string;
  branches: Branch[];
  staff: StaffMember[];
  sessions: DemoSession[];
  catalogue: DemoCatalogue;
  orders: DemoOrder[];
  /** What was sold before today. */
  books: DemoBooks;
  reservations: DemoReservation[];
  customers: DemoCustomer[];
  deliveries: DemoDelivery[];
  floor: DemoFloor;
  cashRegister: CashRegister;
  /** What tills have told of sales that were changed after they had been paid, oldest first. */
  saleChanges: JsonRecord[];
  /** Orders of which tills have told no more than that dishes of another one went there. */
  expected: DemoOrder[];
  /** How often tills have asked whether a guest has paid by QRIS, by the sale's client id. */
  qrisChecks: Map<string, number>;
  /** All that devices have told with an idempotency key and that was accepted, oldest first. */
  received: Received[];
  changes: ReturnType<typeof createChangeLog>;
  /** What devices hear of at once. */
  events: MerchantEvents;
};

/** A café in two countries, made afresh for each backend, so that routes may change it. */
export function createMerchant(): Merchant {
  const branches = createBranches();
  const staff = createStaff();
  const catalogue = createCatalogue({ B001: KEMANG_MENU, B004: FREMANTLE_MENU });
  return {
    name: "Kopi Lembayung",
    type: "RESTAURANT",
    branches,
    staff,
    sessions: [],
    catalogue,
    orders: createOrders(),
    books: createBooks(branches, staff, catalogue),
    reservations: createReservations(),
    customers: createCustomers(),
    deliveries: createDeliveries(),
    floor: createFloor(),
    cashRegister: createCashRegister(),
    saleChanges: [],
    expected: [],
    qrisChecks: new Map(),
    received: [],
    changes: createChangeLog(),
    events: createDemoEvents(),
  };
}
