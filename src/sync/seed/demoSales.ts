/** Writes the demo sales, without queueing them for the backend. */

import { query, queryFirst, run, withTransaction } from "../../base/db/database";
import {
  AUD_TEST_BRANCH_ID,
  DEMO_BRANCH_ID,
  DEMO_CASHIER_ID,
  DEMO_TERMINAL_ID,
} from "../../base/seedIds";
import { newSaleClientId } from "../../shop/sales/ids";
import { isTerminalBound } from "../../shop/sales/numbering";
import { saveSale, writeSale } from "../../shop/sales/saleWriter";
import { AUD_ORDER, DEMO_ORDERS, type SeedOrder, seedCanon, seedSaleInput } from "./demoOrders";
import { findDemoSalesShift } from "./demoShift";
import { logSeedFailure } from "./logSeedFailure";
import { yesterdayAt } from "./seedTimes";

/**
 * Each order has its own `try`, so one that fails is logged and the others are still written.
 */
export async function seedDemoSales(now: string): Promise<void> {
  for (const order of await findMissingOrders(DEMO_ORDERS)) {
    try {
      await saveDemoSale(order, now);
      // Must follow the save, since it updates the stored row.
      await assignToDemoCashier(order.salesNum, DEMO_BRANCH_ID);
    } catch (error) {
      logSeedFailure(`order ${order.salesNum} dilewati`, error);
    }
  }
}

/**
 * Unlike `seedDemoSales`, this lets a failure reach the caller.
 */
export async function seedAudSampleOrder(now: string): Promise<void> {
  const [order] = await findMissingOrders([AUD_ORDER]);
  if (!order) return;
  // Takes the direct way even on a bound terminal, so the sale gets the branch of the order from
  // the beginning.
  await seedSaleDirect(order, now);
  await assignToDemoCashier(order.salesNum, AUD_TEST_BRANCH_ID);
}

/**
 * Looks up all numbers in one query and keeps the given order. A stored sale counts whatever its
 * status is.
 */
async function findMissingOrders(orders: readonly SeedOrder[]): Promise<SeedOrder[]> {
  const placeholders = orders.map(() => "?").join(", ");
  const found = await query<{ salesNum: string }>(
    `SELECT salesNum FROM tr_saleshead WHERE salesNum IN (${placeholders})`,
    orders.map(({ salesNum }) => salesNum),
  );
  return orders.filter((order) => !found.some(({ salesNum }) => salesNum === order.salesNum));
}

async function saveDemoSale(order: SeedOrder, now: string): Promise<void> {
  // `saveSale` gets no branch or cashier from here, which is why `assignToDemoCashier` runs
  // afterwards.
  if (isTerminalBound()) await saveSale(seedSaleInput(order, seedCanon(order)));
  else await seedSaleDirect(order, now);
}

/**
 * Writes a sale without `saveSale`, which refuses sales on a device that isn't bound to a terminal.
 */
async function seedSaleDirect(order: SeedOrder, now: string): Promise<void> {
  // The client id is new at each write, so it can't reveal a duplicate. Callers must check the
  // sales number first.
  const keys = {
    salesNum: order.salesNum,
    clientId: newSaleClientId(),
    branchId: order.branchId ?? DEMO_BRANCH_ID,
    terminalId: DEMO_TERMINAL_ID,
    userId: DEMO_CASHIER_ID,
    cashierName: "kasir",
    at: now,
  };
  // The writer gets the transaction, so a failure within it doesn't leave half a sale behind.
  await withTransaction((tx) => writeSale(seedSaleInput(order, seedCanon(order)), keys, tx));
}

/**
 * Sets the branch, cashier and shift of a demo sale. `saveSale` may have used those of a user who
 * has just signed in.
 */
async function assignToDemoCashier(salesNum: string, branchId: string): Promise<void> {
  // The shift is looked up before the update runs. If none is open, the sale gets the id of the
  // demo shift.
  await run(
    `UPDATE tr_saleshead SET branchId = ?, terminalId = ?, userId = ?, cashierName = 'kasir', shiftId = ?
     WHERE salesNum = ?`,
    [branchId, DEMO_TERMINAL_ID, DEMO_CASHIER_ID, await findDemoSalesShift(), salesNum],
  );
}

/** Dates the first demo sale to yesterday, so that reports have two days to compare. */
export async function moveFirstSaleToYesterday(): Promise<void> {
  const salesNum = "SEED-001";
  const at = yesterdayAt("12:30:00");
  const sale = await queryFirst<{ salesDate: string | null }>(
    "SELECT salesDate FROM tr_saleshead WHERE salesNum = ?",
    [salesNum],
  );
  // `at` moves on with the calendar. A second call on the same day stops here, while a call on a
  // later day dates the sale anew.
  if (!sale || sale.salesDate === at) return;
  // One transaction keeps the dates of the sale, its dishes, its payment and its kitchen ticket in
  // agreement.
  await withTransaction(async (tx) => {
    await tx.run(
      `UPDATE tr_saleshead SET salesDate = ?, createdAt = ?, updatedAt = ?
       WHERE salesNum = ? AND status = 'paid'`,
      [at, at, at, salesNum],
    );
    await tx.run("UPDATE tr_salesmenu SET createdAt = ? WHERE salesNum = ?", [at, salesNum]);
    // The payment also leaves its shift, while the sale itself keeps its `shiftId`.
    await tx.run("UPDATE tr_salespayment SET createdAt = ?, shiftId = NULL WHERE salesNum = ?", [
      at,
      salesNum,
    ]);
    await tx.run("UPDATE tr_kitchenticket SET createdAt = ?, updatedAt = ? WHERE salesNum = ?", [
      at,
      at,
      salesNum,
    ]);
  });
}
