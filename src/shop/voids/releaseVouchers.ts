import { query } from "../../base/db/database";
import { markVoucherKnown, releaseVoucherAtTerminal } from "../sales/burn";

/** Gives the backend back what a voided sale has used. Never rejects, and isn't sent again. */
export async function releaseVouchers(salesNum: string): Promise<void> {
  const used = await query<{ code: string; clientId: string | null }>(
    `SELECT TRIM(voucherCode) AS code, MAX(client_id) AS clientId FROM tr_salesvoucherusage
     WHERE salesNum = ? AND status = 'burn' AND TRIM(voucherCode) <> '' GROUP BY voucherCode`,
    [salesNum],
  ).catch(() => []);
  await Promise.all(used.map(({ code, clientId }) => release(code, clientId || salesNum)));
}

async function release(code: string, orderClientId: string): Promise<void> {
  const { posted } = await releaseVoucherAtTerminal({ orderClientId, code });
  if (posted) await markVoucherKnown(code);
}
