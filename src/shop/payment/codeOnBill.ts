import { initDb, query } from "../../base/db/database";
import type { PayEntries } from "./calculatePayAmounts";
import type { PayBill } from "./payBill";

type CurrentPayment = { bill: PayBill; state: PayEntries };

/**
 * Calls `check` for a voucher code, and returns its result. Returns "used" instead if the sale has
 * used the code already, as its voucher or as a payment, whichever guest has paid. Rejects if the
 * device can't read which codes were used.
 */
export async function checkUnusedCode<Check>(
  code: string,
  /**
   * Returns the bill as it is now. It is called again after the check, because the same code may
   * have been used in another field meanwhile.
   */
  getCurrentPayment: () => CurrentPayment,
  check: () => Promise<Check>,
): Promise<Check | "used"> {
  const codesOfSale = await listCodesOfSale(getCurrentPayment().bill.salesNum);
  const isUsed = () =>
    [...codesOfSale, ...listCodesOfPayment(getCurrentPayment())].some(
      (each) => normalizeCode(each) === normalizeCode(code),
    );
  if (isUsed()) return "used";
  const result = await check();
  return isUsed() ? "used" : result;
}

const normalizeCode = (code = "") => code.trim().toUpperCase();

function listCodesOfPayment({ bill, state }: CurrentPayment) {
  const vouchers = [bill.voucher, state.voucher].map((voucher) => voucher?.code);
  return [...vouchers, ...state.tenders.map(({ voucherCode }) => voucherCode)];
}

/**
 * The voucher codes that are stored with the sale. Refused codes are included: they have lowered
 * the amount that was left to pay.
 */
async function listCodesOfSale(salesNum: string): Promise<string[]> {
  if (salesNum === "") return [];
  await initDb();
  const rows = await query<{ code: string }>(
    `SELECT voucherCode AS code FROM tr_salesvoucherusage WHERE salesNum = ?1
     UNION SELECT voucherCode FROM tr_saleshead WHERE salesNum = ?1 AND voucherCode <> ''`,
    [salesNum],
  );
  return rows.map(({ code }) => code);
}
