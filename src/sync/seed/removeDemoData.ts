import { type SqlValue, type Statements, withTransaction } from "../../base/db/database";
import { valuesSql } from "../../base/db/insertRecords";
import { notifyShiftChanged } from "../../shop/shifts/shiftChanges";
import { DEMO_CATEGORIES, DEMO_MENU, DEMO_PAYMENT_METHODS, DEMO_TABLES } from "./demoCatalogue";
import { DEMO_EXPENSE } from "./demoExpense";
import {
  DEMO_MEMBERS,
  DEMO_PROMOTIONS,
  DEMO_VOUCHERS,
  topUpIdOf,
  topUpLogIdOf,
} from "./demoGuests";
import { DEMO_ORDERS } from "./demoOrders";
import { DEMO_SHIFT } from "./demoShift";
import { deleteSales } from "./saleTables";

/**
 * A device that has started once before its merchant's server was entered holds the demo data, and demo
 * deposits must not pay real bills. What another sale or deposit names stays with it.
 */
export async function removeDemoData(): Promise<void> {
  await withTransaction(async (tx) => {
    const salesNums = DEMO_ORDERS.map(({ salesNum }) => salesNum);
    await deleteSales(salesNums, tx);
    await removeShift(tx);
    await remove(tx, "tr_branchexpense", "note", [DEMO_EXPENSE]);
    await removeGuests(tx);
    await removeCatalogue(tx);
    // Rows of the backend may have had the same ids and names: it has to send all of its own again.
    await tx.run("UPDATE tr_sync SET pullDateTime = ''");
    await tx.run("DELETE FROM ms_setting WHERE key1 = 'seed' AND key2 = 'local'");
  });
  notifyShiftChanged();
}

async function removeShift(tx: Statements): Promise<void> {
  await remove(tx, "tr_shiftlog", "shiftName", [DEMO_SHIFT], {
    value: "id",
    among: "SELECT shiftId FROM tr_saleshead",
  });
  await tx.run(
    "DELETE FROM tr_shiftlogdetail WHERE shiftId = ? AND shiftId NOT IN (SELECT id FROM tr_shiftlog)",
    [DEMO_SHIFT.id],
  );
}

async function removeGuests(tx: Statements): Promise<void> {
  const topUpIds = DEMO_MEMBERS.map(({ id }) => `'${topUpIdOf(id)}'`).join(", ");
  await remove(tx, "ms_member", "memberName", DEMO_MEMBERS, {
    value: "id",
    among: `SELECT memberId FROM tr_saleshead
      UNION ALL SELECT memberId FROM tr_memberdeposit WHERE id NOT IN (${topUpIds})`,
  });
  for (const { id, memberName } of DEMO_MEMBERS) {
    const isGone = "NOT EXISTS (SELECT 1 FROM ms_member WHERE id = ? AND memberName = ?)";
    const member = [id, memberName];
    await tx.run(`DELETE FROM tr_memberdeposit WHERE id = ? AND ${isGone}`, [
      topUpIdOf(id),
      ...member,
    ]);
    await tx.run(`DELETE FROM tr_membertransactionlog WHERE id = ? AND ${isGone}`, [
      topUpLogIdOf(id),
      ...member,
    ]);
  }

  const among = `SELECT UPPER(voucherCode) FROM tr_saleshead
    UNION ALL SELECT UPPER(voucherCode) FROM tr_salesvoucherusage`;
  await remove(tx, "ms_voucher", "voucherName", DEMO_VOUCHERS, {
    value: "UPPER(voucherCode)",
    among,
  });
  await remove(tx, "ms_promotion", "promoName", DEMO_PROMOTIONS, {
    value: "UPPER(promoCode)",
    among,
  });
}

async function removeCatalogue(tx: Statements): Promise<void> {
  await tx.run("DELETE FROM ms_setting WHERE key1 = 'Tax' AND key2 = 'PPN' AND value1 = '11'");
  await remove(tx, "ms_menu", "menuName", DEMO_MENU, {
    value: "id",
    among: "SELECT menuId FROM tr_salesmenu",
  });
  const menuIds = DEMO_MENU.map(({ id }) => id);
  await tx.run(
    `DELETE FROM ms_branchmenu WHERE menuId IN (${valuesSql(menuIds.length, 1)})
       AND menuId NOT IN (SELECT id FROM ms_menu)`,
    menuIds,
  );
  await remove(tx, "ms_category", "categoryName", DEMO_CATEGORIES, {
    value: "id",
    among: "SELECT categoryId FROM ms_menu",
  });
  await remove(tx, "ms_table", "tableNo", DEMO_TABLES, {
    value: "tableNo",
    among: "SELECT tableNo FROM tr_saleshead",
  });
  await remove(tx, "ms_paymentmethod", "methodName", DEMO_PAYMENT_METHODS);
}

/** Deletes those rows that still have their demo name, except the ones that are in use. */
async function remove<Name extends string>(
  tx: Statements,
  table: string,
  name: Name,
  rows: readonly Readonly<Record<"id" | Name, SqlValue>>[],
  inUse?: { value: string; among: string },
): Promise<void> {
  const isUnused = inUse ? `AND (${inUse.value} IN (${inUse.among})) IS NOT TRUE` : "";
  await tx.run(
    `DELETE FROM ${table} WHERE (id, ${name}) IN (${valuesSql(rows.length, 2)}) ${isUnused}`,
    rows.flatMap((row) => [row.id, row[name]]),
  );
}
