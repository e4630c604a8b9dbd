/** The merchant's tables and vouchers, and the expenses and stock counts that tills report. */

import type { DemoApproval, DemoExpense } from "./expenses";
import type { DemoReservation } from "./reservations";
import { createVouchers, type DemoRedemption, type DemoVoucher } from "./vouchers";

export type DemoFloor = {
  tables: DemoTable[];
  stockCounts: DemoStockCount[];
  vouchers: DemoVoucher[];
  redemptions: DemoRedemption[];
  expenses: DemoExpense[];
  /** The approvals of expenses, by `clientExpenseId`. */
  approvals: Map<string, DemoApproval>;
  /** Photos of receipts and payments that tills have uploaded, by URL. */
  uploads: Map<string, File>;
};

export type DemoTable = {
  id: number;
  branchId: string;
  tableNumber: string;
  section: string;
  capacity: number;
  status: "AVAILABLE" | "OCCUPIED";
  /** When the status last changed, as ISO time; null if it has never changed. */
  statusSince: string | null;
  guestName: string | null;
  partySize: number | null;
};

/**
 * The table's state for the tills. A table with guests is "occupied" even if it is also reserved.
 * An empty table is "reserved" if it has a confirmed reservation, even one for another day.
 */
export function tableStatusOf(
  { branchId, tableNumber, status }: DemoTable,
  reservations: readonly DemoReservation[],
): "occupied" | "reserved" | "free" {
  if (status === "OCCUPIED") return "occupied";
  const isReserved = reservations.some(
    (each) =>
      each.branchId === branchId && each.status === "CONFIRMED" && each.tableNumber === tableNumber,
  );
  return isReserved ? "reserved" : "free";
}

/**
 * A stock count. `snapshotQty` is the stock when the count began. `countedQty` is null until the
 * item is counted.
 */
export type DemoStockCount = {
  id: number;
  terminalId: string;
  note: string;
  startedAt: string;
  items: {
    itemType: "MENU";
    itemId: number;
    name: string;
    snapshotQty: number;
    countedQty: number | null;
  }[];
};

export function createFloor(): DemoFloor {
  return {
    tables: [
      ...createTables("B001", 1, "Dalam", { A1: 2, A2: 2, A3: 4, A4: 4, A5: 6 }),
      ...createTables("B001", 11, "Teras", { B1: 2, B2: 4, B3: 8 }),
      ...createTables("B001", 21, "VIP", { C1: 2, C2: 2, C3: 4, C4: 4, C5: 6, C6: 10 }),
      ...createTables("B004", 41, "Courtyard", { 1: 2, 2: 2, 3: 4, 4: 4 }),
      ...createTables("B004", 51, "Inside", { 5: 2, 6: 4, 7: 8 }),
      ...createTables("B004", 61, "Window Bar", { 8: 1, 9: 1, 10: 1, 11: 1 }),
    ],
    stockCounts: [],
    vouchers: createVouchers(),
    redemptions: [],
    expenses: [],
    approvals: new Map(),
    uploads: new Map(),
  };
}

function createTables(
  branchId: string,
  firstId: number,
  section: string,
  capacities: Record<string, number>,
): DemoTable[] {
  return Object.entries(capacities).map(([tableNumber, capacity], index) => ({
    id: firstId + index,
    branchId,
    tableNumber,
    section,
    capacity,
    status: "AVAILABLE",
    statusSince: null,
    guestName: null,
    partySize: null,
  }));
}
