import type { TransactionOutbox } from "../../backend/outbox/transactionOutbox";
import type { Statements } from "../../base/db/database";

/**
 * Makes the vouchers of a voided sale usable again on this device. Also stores a request that
 * releases them in the backend.
 */
export async function returnVouchersOfSale(
  salesNum: string,
  outbox: TransactionOutbox,
  tx: Statements,
): Promise<void> {
  const used = await tx.query<{ code: string; uses: number; clientId: string | null }>(
    `SELECT UPPER(TRIM(voucherCode)) AS code, COUNT(*) AS uses, MAX(client_id) AS clientId
     FROM tr_salesvoucherusage
     WHERE salesNum = ? AND status = 'burn' AND TRIM(voucherCode) <> '' GROUP BY 1`,
    [salesNum],
  );
  for (const { code, uses, clientId } of used) {
    await tx.run(
      `UPDATE ms_voucher SET quota = quota + ?, status = 'available', syncDate = NULL
       WHERE voucherCode = ? COLLATE NOCASE`,
      [uses, code],
    );
    await outbox.add("ms_voucher", code, "update");
    const orderClientId = clientId || salesNum;
    await outbox.addEntry("other", { kind: "voucher-release", salesNum, code, orderClientId });
  }
}
