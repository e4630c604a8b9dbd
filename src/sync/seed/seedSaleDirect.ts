/*
 * Stores one finished demo sale straight in the sales tables. The caller passes the order together
 * with its computed totals, and a single transaction writes the sale's head, its lines and the
 * payment, then the voucher use, delivery cut and platform fee where they apply, and last the
 * kitchen ticket. The rows are tied together by one sales number and one client id. Each insert
 * uses the transaction's handle, so a failure part of the way leaves no half-written sale.
 */
import { withTransaction } from "../../base/db/database";
import { insertRecords } from "../../base/db/insertRecords";
import { uuidv7 } from "../../base/ids";
import { roundHalfUp } from "../../base/rounding";
import { DEMO_BRANCH_ID, DEMO_CASHIER_ID, DEMO_TERMINAL_ID } from "../../base/seedIds";
import { queueNoOf } from "../../shop/sales/ids";
import { normalizeMethod, normalizeSalesMode } from "../../shop/sales/saleNames";
import type { TotalsResult } from "../../shop/sales/totals";
import { assertVoucherUsable, countDownVoucher } from "../../shop/sales/vouchers";
import { changeOf, type SeedOrder } from "./demoOrders";
import { BAR_STATION_ID, KITCHEN_STATION_ID } from "./seedShop";
import { warnOf } from "./warnOf";

/** Writes a demo sale on a device that may not sell yet, since it is no terminal. */
export async function seedSaleDirect(
  order: SeedOrder,
  bill: TotalsResult,
  now: string,
): Promise<void> {
  const { salesNum, method, voucherCode, items } = order;
  const { total, ongkirCut, feeQEL } = bill;
  // Spread into each row below. The client id is made once per sale, because a new one per row
  // would break the link between them.
  const sale = { salesNum, client_id: clientIdFor(salesNum) };
  const changeAmount = changeOf(order, bill);
  await withTransaction(async (tx) => {
    // Checked with the transaction's handle, so that this check and the later countdown belong to
    // the same transaction.
    const voucher = voucherCode
      ? await assertVoucherUsable(voucherCode, bill.subtotalGross, tx)
      : null;
    // Off the delivery fee it is no discount.
    const discount = voucher?.ok && order.voucherKind !== "ongkir" ? bill.voucherAmt : 0;
    // The head takes both `discount` and `voucherAmount` from the same value. For a voucher on the
    // delivery fee both are 0, and the cut appears only in `ongkir` and in the info row below.
    await insertRecords(tx, "tr_saleshead", [
      {
        ...sale,
        branchId: order.branchId ?? DEMO_BRANCH_ID,
        terminalId: DEMO_TERMINAL_ID,
        userId: DEMO_CASHIER_ID,
        salesDate: now,
        salesMode: normalizeSalesMode(order.mode),
        subtotal: bill.subtotalGross,
        discount,
        tax: bill.taxIncl,
        serviceCharge: bill.service,
        platformFee: feeQEL,
        rounding: bill.rounding,
        voucherAmount: discount,
        voucherCode: voucherCode ?? null,
        grandTotal: total,
        paidAmount: total,
        changeAmount,
        paymentMethod: normalizeMethod(method),
        memberId: order.memberId ?? null,
        tableNo: order.tableId ?? null,
        customerName: order.customer ?? null,
        ongkir: bill.ongkirNet,
        status: "paid",
        queueNumber: queueNoOf(salesNum) ?? salesNum,
        cashierName: "kasir",
        createdAt: now,
        updatedAt: now,
      },
    ]);
    // The index keeps ids unique if a dish occurs twice: the second line of "SEED-AUD-001" gets
    // "SEED-AUD-001-seed-1". The line's subtotal is rounded after multiplying, so it can differ
    // from the rounded price times the quantity. The station depends on a part of the dish id: one
    // that contains "teh" goes to the bar.
    const lines = items.map(({ id, name, basePrice, qty }, index) => ({
      id: `${salesNum}-seed-${index}`,
      ...sale,
      menuId: id,
      menuName: name,
      qty,
      price: roundHalfUp(basePrice),
      discount: 0,
      subtotal: roundHalfUp(basePrice * qty),
      stationId: /teh|kopi|jus|soda|mineral/.test(id) ? BAR_STATION_ID : KITCHEN_STATION_ID,
      status: "served",
      createdAt: now,
    }));
    await insertRecords(tx, "tr_salesmenu", lines);
    // Without a cash amount, the tendered sum is the total. With 50 in cash for a total of 37,
    // `amount` is 37 and `tendered` is 50. The method is stored as the order has it, while the
    // head has the normalized one.
    const payment = {
      id: `${salesNum}-pay`,
      ...sale,
      paymentMethod: method,
      amount: total,
      tendered: roundHalfUp(order.cash ?? total),
      changeAmount,
      createdAt: now,
    };
    await insertRecords(tx, "tr_salespayment", [payment]);
    // A refused voucher leaves a usage row too, marked "rejected", but only an accepted one is
    // counted down.
    if (voucherCode && voucher) {
      const { ok, amount } = voucher;
      const status = ok ? "burn" : "rejected";
      const usage = { id: `${salesNum}-sv`, ...sale, voucherCode, voucherAmount: amount, status };
      await insertRecords(tx, "tr_salesvoucherusage", [usage]);
      if (ok) await countDownVoucher(voucherCode, tx);
    }
    if (ongkirCut > 0) {
      const info = { infoKey: "ongkirCut", infoValue: String(ongkirCut) };
      await insertRecords(tx, "tr_salesinfo", [{ id: `${salesNum}-si-ongkir`, ...sale, ...info }]);
    }
    if (feeQEL > 0) {
      const fee = { platform: "total", feeAmount: feeQEL };
      await insertRecords(tx, "tr_platformfee", [{ id: `${salesNum}-pf`, ...sale, ...fee }]);
    }
    const ticket = { ticketNo: salesNum, status: "Baru", createdAt: now, updatedAt: now };
    // A ticket that already has this id is kept. Without IGNORE, the conflict would undo the whole
    // sale.
    await insertRecords(tx, "tr_kitchenticket", [{ id: `kt-${salesNum}`, ...sale, ...ticket }], {
      or: "IGNORE",
    });
  });
}

/**
 * If no random id can be made, the sales number takes its place, so the sale is still written.
 */
function clientIdFor(salesNum: string): string {
  try {
    return uuidv7();
  } catch (error) {
    warnOf(`CSPRNG gagal untuk ${salesNum}, client_id = salesNum`, error);
    return salesNum;
  }
}
