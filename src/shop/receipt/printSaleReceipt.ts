import { initDb, run } from "../../base/db/database";
import { logIfItFails } from "../../base/failures";
import type { PrintResult } from "../printing/printDocument";
import { openDefaultDrawer, printForTag } from "../printing/routing";
import type { ServiceConfig } from "../sales/billSettings";
import type { Receipt } from "./receipt";
import { toPrintData } from "./receiptPrintData";

/**
 * Prints a receipt. If it is printed immediately, also marks the sale as printed, and opens the
 * drawer for a cash sale. Does neither for a receipt that is queued and printed later.
 */
export async function printSaleReceipt(
  receipt: Receipt,
  service: ServiceConfig,
): Promise<PrintResult> {
  const result = await printForTag({ receipt: toPrintData(receipt, service) });
  if (result.ok && result.bytes > 0) {
    await markPrinted(receipt.no);
    // The cashier needs the open drawer to give change.
    if (receipt.isCashSale) void openDefaultDrawer();
  }
  return result;
}

/** Marks a sale as printed. This is only stored on the device, not reported to the backend. */
async function markPrinted(salesNum: string): Promise<void> {
  await logIfItFails("store that a receipt was printed", async () => {
    await initDb();
    await run(
      "UPDATE tr_saleshead SET printedCount = 1 WHERE salesNum = ? AND COALESCE(printedCount, 0) = 0",
      [salesNum],
    );
  });
}
