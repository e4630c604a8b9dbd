/** Removes the demo data of older app versions, by their ids and names. */

import { withTransaction } from "../../base/db/database";
import { logIfItFails } from "../../base/failures";
import { DEMO_BRANCH_ID, DEMO_BRANCH_NAME } from "../../base/seedIds";
import { removePinHash } from "../../staff/pins/pinRecords";
import { deleteSales } from "./deleteSales";
import { DEMO_EXPENSE } from "./demoExpense";
import { setSeedMark } from "./seedMarks";

const SALES = ["TRX-20261016-011", "TRX-20261016-012", "TRX-20261016-013"];
const USERS = ["U07", "U08", "U01"];
const SHIFTS = "('S20261016P', 'S20261015M')";
const MENU = "('M001', 'M002', 'M003', 'M004', 'M005', 'M006', 'M007', 'M008')";
const USER_IDS = `('${USERS.join("', '")}')`;

const FORMER_BRANCH_NAME = "Kopi Tamboru";

const REMOVALS = [
  `tr_shiftlogdetail WHERE shiftId IN ${SHIFTS}`,
  `tr_shiftlog WHERE id IN ${SHIFTS}`,
  `ms_branchmenu WHERE branchId = '${DEMO_BRANCH_ID}' AND menuId IN ${MENU}`,
  `ms_menu WHERE id IN ${MENU}`,
  "ms_table WHERE id IN ('T-A01', 'T-A05', 'T-B03', 'T-C02')",
  "ms_voucher WHERE id IN ('V003', 'V004')",
  "ms_member WHERE id = 'M003'",
  `ms_posuser WHERE id IN ${USER_IDS}`,
  `ms_posuseraccess WHERE userId IN ${USER_IDS}`,
  `ms_promotion WHERE id IN ('P001', 'P002', 'P003') AND promoName IN
     ('Diskon 10 persen member GOLD', 'Potongan 10000 semua payment', 'Gratis ongkir s.d. 10000')`,
  `ms_station WHERE id IN ('ST-KASIR', 'ST-DAPUR')
     AND stationName IN ('Printer Kasir', 'Printer Dapur')`,
  `ms_coa WHERE id IN ('COA001', 'COA002', 'COA003', 'COA004', 'COA005') AND coaName IN
     ('Belanja Bahan Baku', 'Gas LPG', 'Plastik dan Tissue', 'Listrik dan Air',
      'Modal Kas (Kas Masuk)')`,
  // If the device gets demo data, these two vouchers are written again in their present form.
  `ms_voucher WHERE id = 'V001' AND voucherName = 'Potongan 10000'
     OR id = 'V002' AND voucherName = 'Gratis ongkir s.d. 10000'`,
];

/**
 * Deletes the demo data of older app versions. Call it only until the mark `purge` is set: a second
 * time could delete rows of the backend that have the same ids, and the backend wouldn't send them
 * again. Never rejects: after a failure, the next start tries again.
 */
export async function purgeOlderDemo(now: string): Promise<void> {
  await logIfItFails("remove older demo data", async () => {
    for (const userId of USERS) await removePinHash(userId);
    await withTransaction(async (tx) => {
      await deleteSales(SALES, tx);
      for (const removal of REMOVALS) await tx.run(`DELETE FROM ${removal}`);
      await tx.run(
        `UPDATE ms_setting SET value1 = ?, syncDate = ?
         WHERE key1 = 'Branch' AND key2 = 'Name' AND value1 = ?`,
        [DEMO_BRANCH_NAME, now, FORMER_BRANCH_NAME],
      );
      await tx.run("UPDATE OR IGNORE tr_branchexpense SET id = ? WHERE id = 'seed-exp-001'", [
        DEMO_EXPENSE.id,
      ]);
      await setSeedMark("purge", tx);
    });
  });
}
