import { queryFirst } from "../../base/db/database";

/** Documents that no printer has taken yet. They never leave the device. */

export async function pendingPrintCount(): Promise<number> {
  try {
    const row = await queryFirst<{ n: number }>(
      "SELECT COUNT(*) AS n FROM tr_printqueue WHERE status IN ('antre', 'gagal')",
    );
    return row?.n ?? 0;
  } catch {
    return 0;
  }
}
