import { dbNowInTz } from "../../src/base/time/format";
import type { Branch } from "../branches";
import type { Merchant } from "../merchant";
import { type DemoOrder, dishIdOf } from "../orders";
import { calculateBillTotals } from "../priceSettings";
import { createPullRoute } from "../pull";
import { netPaidOf, refundedOf, unvoidedDishesOf, worthOf } from "../refunds";
import type { Route } from "../route";

/**
 * The routes with which devices pull a branch's paid and void sales, the last reported first, and
 * the shifts of the example history.
 */
export const historyRoutes: Route[] = [
  createPullRoute("main/get-sales", ({ branch, merchant }) =>
    findPaidOrVoidSales(branch, merchant).map((order) => {
      const { status, ...sale } = toOlderSaleFormat(order, branch, merchant);
      // The app takes a sale without a status as paid.
      return status === "VOID" ? { ...sale, status } : sale;
    }),
  ),
  createPullRoute("qel_api/main/get-shift-log-data", ({ branch, merchant }) =>
    merchant.books.shifts
      .filter(({ branchId }) => branchId === branch.id)
      .map((shift) => ({
        shiftId: shift.id,
        branchId: branch.id,
        terminalId: shift.terminalCode,
        userId: shift.userId,
        shiftName: shift.name,
        clockIn: dbNowInTz(new Date(shift.clockIn), branch.timezone),
        clockOut: dbNowInTz(new Date(shift.clockOut), branch.timezone),
        cashInDrawer: shift.startCash,
        totalSales: shift.totalSales,
        cashActual: shift.countedCash,
        cashDiff: shift.countedCash - shift.expectedCash,
        status: "CLOSED",
      }))
      .reverse(),
  ),
];

function findPaidOrVoidSales({ id }: Branch, { books, orders }: Merchant): DemoOrder[] {
  return [...books.sales, ...orders]
    .filter(({ branchId, source }) => branchId === id && source === "POS")
    .filter(({ paymentStatus }) => paymentStatus !== "UNPAID")
    .reverse();
}

/**
 * A sale in the format of the backend's older routes. `status` is "VOID" for an unpaid sale, too:
 * the caller must replace it.
 */
export function toOlderSaleFormat(order: DemoOrder, branch: Branch, merchant: Merchant) {
  const isVoid = order.paymentStatus !== "PAID" && order.paymentStatus !== "UNPAID";
  const dishes = unvoidedDishesOf(order, merchant);
  // A refund for single dishes leaves tax and service charge unchanged, so these are calculated
  // with the refunded dishes.
  const soldAmount = worthOf(dishes) + (isVoid ? 0 : refundedOf(order));
  const { code: voucherCode, amount: voucherAmount } = order.voucher ?? { amount: 0 };
  const { service, taxIncl, rounding } = calculateBillTotals(
    Math.max(0, soldAmount - voucherAmount),
    branch,
  );
  const { method = "" } = order.payments[0] ?? {};
  const tip = order.payments.reduce((sum, payment) => sum + payment.tip, 0);
  const grandTotal = order.total - refundedOf(order);
  return {
    salesNum: order.orderNumber,
    client_id: order.clientId,
    branchId: order.branchId,
    terminalId: order.terminalCode,
    userId: order.userId,
    salesDate: dbNowInTz(new Date(order.createdAt), branch.timezone),
    salesMode: order.orderType,
    tableNo: order.tableNumber,
    customerName: order.customerName,
    ...(order.memberId && { memberId: order.memberId }),
    // Tills send the final total, but not all that it consists of, such as the prices of modifiers.
    // So the subtotal is calculated back from the total.
    subtotal: isVoid ? soldAmount : grandTotal - service - rounding - tip,
    discount: 0,
    tax: taxIncl,
    serviceCharge: service,
    tip,
    voucherAmount,
    ...(voucherCode && { voucherCode }),
    rounding,
    grandTotal,
    paidAmount: netPaidOf(order),
    changeAmount: 0,
    paymentMethod: METHOD_NAMES[method] ?? method,
    status: order.paymentStatus === "PAID" ? "PAID" : "VOID",
    items: dishes.map(({ menuId, name, quantity, unitPrice, notes, worth }) => ({
      menuId: dishIdOf({ menuId, name }),
      name,
      qty: quantity,
      unitPrice,
      discount: quantity * unitPrice - worth,
      ...(notes && { note: notes }),
    })),
  };
}

const METHOD_NAMES: Readonly<Record<string, string>> = {
  CASH_ON_COUNTER: "Tunai",
  CARD_ON_COUNTER: "Kartu",
  QRIS: "QRIS",
  SPLIT: "Split",
  COMPLIMENT: "Kompliment",
};
