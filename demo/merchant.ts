import type { TerminalTag } from "../src/lib/device/terminalTag";
import { type CashRegister, createCashRegister } from "./cashRegister";
import { createDeliveries, type DemoDelivery } from "./deliveries";
import { createDemoEvents, type MerchantEvents } from "./events";
import { createFloor, type DemoFloor } from "./floor";
import {
  createCustomers,
  createReservations,
  type DemoCustomer,
  type DemoReservation,
} from "./guests";
import { createOrders, type DemoOrder } from "./orders";
import type { PinOwner } from "./pins";
import { createPosConfig } from "./posConfig";
import type { DemoSession } from "./sessions";

/** Its PIN binds a device to it. */
export type Terminal = PinOwner & {
  id: string;
  code: string;
  name: string;
  tag: TerminalTag;
  /** The device that is this terminal now. */
  deviceId?: string;
  /** Kept by whatever opens and closes shifts and cash drawers there. */
  isShiftOpen?: boolean;
  isCashOpen?: boolean;
  /** On a customer display: the cashier terminal that it follows. */
  pairedKasirId?: string;
  /** Lets one more device know the terminal, once. */
  qrTicket?: { token: string; expiresAt: string };
};

export type Branch = {
  id: string;
  name: string;
  currency: "IDR" | "AUD";
  timezone: string;
  posConfig: ReturnType<typeof createPosConfig>;
  terminals: Terminal[];
};

export type StaffMember = PinOwner & {
  id: string;
  name: string;
  role: "Merchant Owner" | "Merchant Staff";
  username: string;
  email: string;
  password: string;
  branchIds: string[];
};

export type Merchant = {
  name: string;
  type: string;
  branches: Branch[];
  staff: StaffMember[];
  sessions: DemoSession[];
  orders: DemoOrder[];
  reservations: DemoReservation[];
  customers: DemoCustomer[];
  deliveries: DemoDelivery[];
  floor: DemoFloor;
  cashRegister: CashRegister;
  /** What devices hear of at once. */
  events: MerchantEvents;
};

/** A café in two countries, made afresh for each backend, so that routes may change it. */
export function createMerchant(): Merchant {
  return {
    name: "Kopi Lembayung",
    type: "RESTAURANT",
    branches: [
      {
        id: "B001",
        name: "Kopi Lembayung Kemang",
        currency: "IDR",
        timezone: "Asia/Jakarta",
        posConfig: createPosConfig("IDR"),
        terminals: [
          { id: "11", code: "KMGKSR1", name: "Kasir Depan", tag: "kasir", pin: "246810" },
          { id: "12", code: "KMGDPR1", name: "Dapur", tag: "dapur", pin: "246811" },
          {
            id: "13",
            code: "KMGVIEW1",
            name: "Layar Pelanggan",
            tag: "view_pelanggan",
            pin: "246812",
            pairedKasirId: "11",
          },
          { id: "14", code: "KMGANT1", name: "Layar Antrean", tag: "view_queue", pin: "246813" },
          { id: "15", code: "KMGBAR1", name: "Bar Kopi", tag: "full_access", pin: "246814" },
        ],
      },
      {
        id: "B004",
        name: "Kopi Lembayung Fremantle",
        currency: "AUD",
        timezone: "Australia/Perth",
        posConfig: createPosConfig("AUD"),
        terminals: [
          { id: "41", code: "FRECTR1", name: "Front Counter", tag: "kasir", pin: "135790" },
          { id: "42", code: "FREKIT1", name: "Kitchen", tag: "dapur", pin: "135791" },
          {
            id: "43",
            code: "FREVIEW1",
            name: "Customer Display",
            tag: "view_pelanggan",
            pin: "135792",
            pairedKasirId: "41",
          },
          { id: "44", code: "FREQUE1", name: "Pickup Screen", tag: "view_queue", pin: "135793" },
          { id: "45", code: "FREBAR1", name: "Coffee Bar", tag: "full_access", pin: "135794" },
        ],
      },
    ],
    staff: [
      {
        id: "1",
        name: "Ratna Wijaya",
        role: "Merchant Owner",
        username: "ratna",
        email: "ratna@example.com",
        password: "lembayung-1",
        pin: "111222",
        branchIds: ["B001", "B004"],
      },
      {
        id: "2",
        name: "Bima Prasetyo",
        role: "Merchant Staff",
        username: "bima",
        email: "bima@example.com",
        password: "tubruk-2",
        pin: "222333",
        branchIds: ["B001"],
      },
      {
        id: "3",
        name: "Chloe Marsden",
        role: "Merchant Staff",
        username: "chloe",
        email: "chloe@example.com",
        password: "flatwhite-3",
        pin: "333444",
        branchIds: ["B004"],
      },
    ],
    sessions: [],
    orders: createOrders(),
    reservations: createReservations(),
    customers: createCustomers(),
    deliveries: createDeliveries(),
    floor: createFloor(),
    cashRegister: createCashRegister(),
    events: createDemoEvents(),
  };
}
