import { initDb, query } from "../../base/db/database";
import type { PayState } from "./payAmounts";
import type { PayBill } from "./payBill";

type Visit = { bill: PayBill; state: PayState };

/**
 * Has a code checked that may be used on the bill: once for each sale, as its voucher or as a payment, whoever
 * pays. Rejects when the device can't tell.
 */
export async function checkUnusedCode<Check>(
  code: string,
  /** As it is at the moment: while a code is checked, it may be used in another field. */
  getVisit: () => Visit,
  check: () => Promise<Check>,
): Promise<Check | "used"> {
  const earlier = await listSoldCodes(getVisit().bill.salesNum);
  const isUsed = () =>
    [...earlier, ...listVisitCodes(getVisit())].some((each) => codeKey(each) === codeKey(code));
  if (isUsed()) return "used";
  const result = await check();
  return isUsed() ? "used" : result;
}

const codeKey = (code = "") => code.trim().toUpperCase();

function listVisitCodes({ bill, state }: Visit) {
  const vouchers = [bill.voucher, state.voucher].map((voucher) => voucher?.code);
  return [...vouchers, ...state.tenders.map(({ voucherCode }) => voucherCode)];
}

/** What earlier guests have used, also in vain: it has lowered what was left to pay. */
async function listSoldCodes(salesNum: string): Promise<string[]> {
  if (salesNum === "") return [];
  await initDb();
  const rows = await query<{ code: string }>(
    `SELECT voucherCode AS code FROM tr_salesvoucherusage WHERE salesNum = ?1
     UNION SELECT voucherCode FROM tr_saleshead WHERE salesNum = ?1 AND voucherCode <> ''`,
    [salesNum],
  );
  return rows.map(({ code }) => code);
}
