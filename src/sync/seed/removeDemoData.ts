import { type SqlValue, type Statements, withTransaction } from "../../base/db/database";
import { valuePlaceholders } from "../../base/db/insertRecords";
import { notifyShiftChanged } from "../../shop/shifts/shiftChanges";
import { deleteSales } from "./deleteSales";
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
import { loadSeedMarks, setSeedMark } from "./seedMarks";

/**
 * Deletes the demo data from a device that is now connected to a merchant. Otherwise a demo deposit
 * could pay a real bill. Sales that users have made in the demo shop stay. Afterwards, no demo data
 * are written any more.
 */
export async function removeDemoData(): Promise<void> {
  const { demo } = await loadSeedMarks();
  const removed = await withTransaction(async (tx) => {
    const rows = await removeRows(tx);
    if (demo !== undefined) {
      await tx.run("DELETE FROM ms_setting WHERE key1 = 'Tax' AND key2 = 'PPN' AND value1 = '11'");
      await tx.run("DELETE FROM ms_setting WHERE key1 = 'seed' AND key2 = 'local'");
    }
    // Rows of the backend may have had the same ids and names, and were deleted too. So everything
    // is pulled again.
    if (rows > 0) await tx.run("UPDATE tr_sync SET pullDateTime = ''");
    await setSeedMark("merchant", tx);
    return rows;
  });
  if (removed > 0) notifyShiftChanged();
}

async function removeRows(tx: Statements): Promise<number> {
  const salesNums = DEMO_ORDERS.map(({ salesNum }) => salesNum);
  await deleteSales(salesNums, tx);
  // After a pull, a row with the same id may be the merchant's. So the name must match, too.
  const isPulled = await tx.queryFirst("SELECT 1 FROM tr_sync WHERE pullDateTime <> '' LIMIT 1");
  let removed = 0;
  async function remove<Name extends string>(
    table: string,
    name: Name,
    rows: readonly Readonly<Record<"id" | Name, SqlValue>>[],
    unless = "FALSE",
  ): Promise<void> {
    const [columns, values] = isPulled
      ? [`(id, ${name})`, rows.flatMap((row) => [row.id, row[name]])]
      : ["id", rows.map(({ id }) => id)];
    const { changes } = await tx.run(
      `DELETE FROM ${table} WHERE ${columns} IN (${valuePlaceholders(rows.length, values.length / rows.length)})
         AND NOT (${unless})`,
      values,
    );
    removed += changes;
  }

  // In older app versions, a merchant's staff could sell in the demo shift. If the device has
  // pulled data, such a shift stays, because its drawer must still be counted.
  const isInUse = "EXISTS (SELECT 1 FROM tr_saleshead WHERE shiftId = tr_shiftlog.id)";
  await remove("tr_shiftlog", "shiftName", [DEMO_SHIFT], isPulled ? isInUse : undefined);
  await tx.run(
    "DELETE FROM tr_shiftlogdetail WHERE shiftId = ? AND shiftId NOT IN (SELECT id FROM tr_shiftlog)",
    [DEMO_SHIFT.id],
  );
  await remove("tr_branchexpense", "note", [DEMO_EXPENSE]);

  await remove("ms_member", "memberName", DEMO_MEMBERS);
  for (const { id } of DEMO_MEMBERS) {
    await tx.run("DELETE FROM tr_memberdeposit WHERE id = ?", [topUpIdOf(id)]);
    await tx.run("DELETE FROM tr_membertransactionlog WHERE id = ?", [topUpLogIdOf(id)]);
  }
  await remove("ms_voucher", "voucherName", DEMO_VOUCHERS);
  await remove("ms_promotion", "promoName", DEMO_PROMOTIONS);

  await remove("ms_menu", "menuName", DEMO_MENU);
  const menuIds = DEMO_MENU.map(({ id }) => id);
  await tx.run(
    `DELETE FROM ms_branchmenu WHERE menuId IN (${valuePlaceholders(menuIds.length, 1)})
       AND menuId NOT IN (SELECT id FROM ms_menu)`,
    menuIds,
  );
  await remove("ms_category", "categoryName", DEMO_CATEGORIES);
  await remove("ms_table", "tableNo", DEMO_TABLES);
  await remove("ms_paymentmethod", "methodName", DEMO_PAYMENT_METHODS);
  return removed;
}
