import type { JsonRecord } from "../src/base/reading";
import { type Branch, createBranches } from "./branches";
import { type CashRegister, createCashRegister } from "./cashRegister";
import { createChangeTracker } from "./changes";
import { createCustomers, type DemoCustomer } from "./customers";
import { createDeliveries, type DemoDelivery } from "./deliveries";
import { createMerchantEventBus, type MerchantEventBus } from "./events";
import { createFloor, type DemoFloor } from "./floor";
import { createCatalogue, type DemoCatalogue } from "./menu/catalogue";
import { FREMANTLE_MENU } from "./menu/fremantle";
import { KEMANG_MENU } from "./menu/kemang";
import { createOrders, type DemoOrder } from "./orders";
import { createReservations, type DemoReservation } from "./reservations";
import { createSalesHistory, type DemoSalesHistory } from "./salesHistory";
import type { DemoSession } from "./sessions";
import { createStaff, type StaffMember } from "./staff";

/** An accepted request from a device. It is stored once for each idempotency key and address. */
export type ReceivedRequest = {
  method: string;
  path: string;
  key: string;
  body: JsonRecord;
  /** The terminal code that the device has sent. */
  terminalCode: string;
  branchId: string;
  /** When the backend accepted the request. ISO time. */
  at: string;
  /** The data of the backend's answer. */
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
  /** The example history. */
  books: DemoSalesHistory;
  reservations: DemoReservation[];
  customers: DemoCustomer[];
  deliveries: DemoDelivery[];
  floor: DemoFloor;
  cashRegister: CashRegister;
  /**
   * The changes of sales that tills have sent to "order/finish", such as voids and corrected
   * payments. Oldest first. When a till reports a sale, the earlier changes of that sale are
   * deleted, or its voids would count twice.
   */
  saleChanges: JsonRecord[];
  /**
   * Placeholders for orders that no till has reported yet, but to which dishes were moved. When a
   * till reports the order, its placeholder moves to `orders`.
   */
  expected: DemoOrder[];
  /** For each sale's client id: how often tills have asked whether the guest has paid by QRIS. */
  qrisChecks: Map<string, number>;
  /** All accepted requests that had an idempotency key, oldest first. */
  received: ReceivedRequest[];
  changes: ReturnType<typeof createChangeTracker>;
  /** Sends events to the merchant's devices. */
  events: MerchantEventBus;
};

/**
 * Creates the example merchant: a café with a branch in Indonesia and one in Australia. Each demo
 * backend gets a merchant of its own, so its routes can change the data.
 */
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
    books: createSalesHistory(branches, staff, catalogue),
    reservations: createReservations(),
    customers: createCustomers(),
    deliveries: createDeliveries(),
    floor: createFloor(),
    cashRegister: createCashRegister(),
    saleChanges: [],
    expected: [],
    qrisChecks: new Map(),
    received: [],
    changes: createChangeTracker(),
    events: createMerchantEventBus(),
  };
}
