import type { Statements } from "../../base/db/database";

const TABLES = [
  "tr_salesmenuextra",
  "tr_salesmenu",
  "tr_salespayment",
  "tr_salesvoucherusage",
  "tr_salesinfo",
  "tr_platformfee",
  "tr_cancelmenu",
  "tr_voidtrail",
  "tr_kitchenticket",
  "tr_saleshead",
];

/** Deletes these sales with all rows that belong to them. */
export async function deleteSales(salesNums: readonly string[], tx: Statements): Promise<void> {
  const placeholders = salesNums.map(() => "?").join(", ");
  for (const table of TABLES) {
    await tx.run(`DELETE FROM ${table} WHERE salesNum IN (${placeholders})`, salesNums);
  }
}
