import { initDb, query } from "../../base/db/database";
import { readWhole } from "../../base/reading";
import { readVoucherStatus } from "./voucherStatus";

/**
 * Whether other orders have used up the voucher of an order. False if the order itself has used it,
 * or if the voucher was used up on this device for a bill that isn't paid yet. `isQuotaFresh`: the
 * backend has just sent how often the voucher can still be used. Otherwise the stored number may be
 * outdated, so it only counts if a sale on this device has used the voucher. Rejects if the
 * database can't be read.
 */
export async function isVoucherUsedUp(
  code: string,
  salesNum: string,
  isQuotaFresh: boolean,
): Promise<boolean> {
  await initDb();
  const rows = await query<{ quota: number | null; status: string | null }>(
    `SELECT quota, status FROM ms_voucher WHERE voucherCode = ?1 COLLATE NOCASE
       AND NOT EXISTS (SELECT 1 FROM tr_salesvoucherusage AS own
         WHERE own.voucherCode = ?1 COLLATE NOCASE AND (own.salesNum = ?2 OR own.status = 'early'))
       AND (?3 OR EXISTS (SELECT 1 FROM tr_salesvoucherusage AS other
         WHERE other.voucherCode = ?1 COLLATE NOCASE AND other.status = 'burn'))`,
    [code.trim(), salesNum, isQuotaFresh ? 1 : 0],
  );
  const isLeft = ({ quota, status }: (typeof rows)[number]) =>
    readVoucherStatus(status) !== "terpakai" && (quota === null || readWhole(quota) > 0);
  return rows.length > 0 && !rows.some(isLeft);
}
