/*
 * Puts a starting set of expense accounts into `ms_coa`. The ids are fixed, so a later start finds
 * them taken and leaves renamed or deactivated accounts alone.
 */
import { insertMissing } from "./insertMissing";

/** What money that leaves the drawer is booked on. */
export function seedExpenseAccounts(): Promise<void> {
  return insertMissing(
    "ms_coa",
    ["id", "coaName", "coaType", "flagActive"],
    [
      ["coa-operasional", "Operasional", "expense", 1],
      ["coa-bahan-baku", "Bahan Baku", "expense", 1],
      ["coa-gaji", "Gaji", "expense", 1],
      ["coa-utilitas", "Utilitas", "expense", 1],
      ["coa-sewa", "Sewa", "expense", 1],
      ["coa-lainnya", "Lainnya", "expense", 1],
    ],
  );
}
