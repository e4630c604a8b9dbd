import { getDb, type Transaction } from "../../base/db/database";
import { logAndReturn } from "../../base/failures";
import { withoutEmptyFields } from "../../base/withoutEmptyFields";
import { getNextOrderNum, planFollowUpOrder, writeFollowUpOrder } from "../orders/followUpOrder";
import { markOpenBillPaying } from "../orders/openBill";
import type { SuccessParams } from "../orders/params";
import { stopShowingOrder } from "../orders/publishedBill";
import { isBillSaved } from "../orders/savedBills";
import { deletePaidBill, reportFreedTables } from "../orders/tableUse";
import { getGroupPaid } from "../sales/groupPaid";
import { appendGroupPayment } from "../sales/groupPayment";
import { type Charges, toSaleFields } from "../sales/guestsAndCharges";
import { isCash } from "../sales/isCash";
import { isTerminalUnboundError, nextSalesNumRetry } from "../sales/numbering";
import { sumByMethod } from "../sales/paidWith";
import { deletePayChainId } from "../sales/payChain";
import type { SaleInput } from "../sales/saleInput";
import { listPayments } from "../sales/salePayments";
import { type ExtraWrites, saveAndQueueSale } from "../sales/saleWriter";
import { findOpenSale, saleHeadExists } from "../sales/storedSales";
import { usedVoucherCode } from "../sales/usedVoucher";
import { releaseVoucherOfOrder } from "../vouchers/voucherOperations";
import { deleteCollected, markAsBeingBooked } from "./collected";
import { type PayBill, toBillFields } from "./payBill";
import type { Payment, PaymentOutcome } from "./payment";
import { saveOrderBeforePayment } from "./saveOrderBeforePayment";
import { mirrorSettleToServer } from "./settleMirror";
import { sumOfSplits } from "./splitTenders";

/**
 * Saves a payment as a sale, or as a share of one, and reports it to the backend. The screens of
 * all payment methods use this function. Never rejects.
 */
export async function commitPayment(payment: Payment): Promise<PaymentOutcome> {
  const { bill } = payment;
  // Keeps the closing cashier screen from saving the bill again, though it is paid.
  const endPaying = markOpenBillPaying(bill.salesNum);
  try {
    const salesNum = bill.salesNum || (await nextSalesNumRetry());
    const before = await getGroupPaid(salesNum);
    // If the backend has reported this payment already, the sale is paid without any payment.
    const isReported = before.fullyPaid && before.paidTotal === 0;
    const earlierPayments = isReported ? [] : await readPayments(salesNum);
    const earlierByMethod = sumByMethod(earlierPayments);
    await markAsBeingBooked(salesNum, before.paidTotal);
    const isPartPaid = (await findOpenSale(salesNum))?.sold !== undefined;
    const followUpOrder = isPartPaid ? await planFollowUpOrder(salesNum) : null;
    let freedTables: readonly string[] = [];
    const updateSavedOrders = async (tx: Transaction) => {
      if (followUpOrder) await writeFollowUpOrder(followUpOrder, tx);
      freedTables = await deletePaidBill(salesNum, tx);
    };
    // Dishes that were moved from another table already have a sale, even if they cost nothing now.
    const isSoldFree = payment.grandTotal === 0 && (await saleHeadExists(salesNum));
    await (isSoldFree || isShareOfSale(bill) ? bookShare : bookWholeSale)(
      payment,
      salesNum,
      updateSavedOrders,
    );
    stopShowingOrder(bill.salesNum);
    void reportFreedTables(freedTables);
    await deleteCollected(salesNum);
    const { paidTotal, fullyPaid } = await getGroupPaid(salesNum);
    // The bill isn't fully paid after a share, or if a member's deposit was too low.
    if (!fullyPaid) {
      // Later shares don't change the saved order.
      const isFirst = !isPartPaid;
      const wasSold = before.grandTotal > 0;
      const isSaved = await savePartlyPaidOrder(bill, salesNum, isFirst && wasSold).then(
        () => true,
        logAndReturn("save a partly paid bill", false),
      );
      endPaying(salesNum, isSaved && isFirst);
    } else {
      void deletePayChainId(salesNum);
      if (followUpOrder?.unused) void releaseVoucherOfOrder(followUpOrder.unused);
    }
    const nextNum = fullyPaid && getNextOrderNum(salesNum);
    const isPart = isShareOfSale(bill) || !fullyPaid;
    const amount = paidTotal - before.paidTotal;
    const payments = await readPayments(salesNum);
    const ways = sumByMethod(payments.slice(earlierPayments.length));
    const part = { amount, method: payment.method, ...(ways.length > 1 && { ways }) };
    const success = toSuccess(payment, salesNum, isPart ? part : undefined);
    const paidWith = isPart ? earlierByMethod : sumByMethod(payments);
    const isInParts = isPart || paidWith.length > 1;
    const successParams = {
      ...success,
      ...(isInParts && { paidWith }),
      ...(nextNum && { nextNum }),
    };
    return { ok: true, success: successParams, isWhole: fullyPaid };
  } catch (error) {
    endPaying();
    return { ok: false, reason: isTerminalUnboundError(error) ? "terminal-unbound" : "failed" };
  }
}

const readPayments = (salesNum: string) => listPayments(salesNum, getDb()).catch(() => []);

function isShareOfSale({ isShare, salesNum, orderTotal }: PayBill): boolean {
  return isShare && salesNum !== "" && orderTotal > 0;
}

async function bookWholeSale(
  payment: Payment,
  salesNum: string,
  updateSavedOrders: ExtraWrites,
): Promise<void> {
  const { grandTotal, tip, approvedBy, bill, guests } = payment;
  const sale = {
    ...toSaleInput(payment, salesNum, bill.charges),
    grandTotal,
    ...withoutEmptyFields({ tipTotal: tip, approvedBy }),
  };
  await saveAndQueueSale(sale, updateSavedOrders);
  const { method, payments, clientId, proofUrl } = payment;
  const voucherCode = usedVoucherCode(sale);
  void mirrorSettleToServer({
    salesNum,
    methodLabel: method,
    payments,
    amount: grandTotal,
    tip,
    voucherCode,
    customerId: guests.customerId,
    clientId,
    proofUrl,
    prevPoints: bill.memberPoin,
  });
}

/**
 * Saves a guest's share. If the sale isn't stored yet, saves the whole sale with all its charges.
 */
async function bookShare(
  payment: Payment,
  salesNum: string,
  updateSavedOrders: ExtraWrites,
): Promise<void> {
  const { bill, method, payments, change, clientId, tip } = payment;
  const { memberId, customerId } = payment.guests;
  if (await saleHeadExists(salesNum)) {
    const { proofUrl, isSettled } = payment;
    const sharePayment = {
      payments,
      method,
      change,
      clientId,
      isSettled,
      ...withoutEmptyFields({ memberId, customerId: customerId ?? undefined, proofUrl, tip }),
    };
    await appendGroupPayment(salesNum, sharePayment, updateSavedOrders);
    return;
  }
  // Until the last share is paid, the order stays among the saved bills, from where the next guest
  // pays. It is saved with the dishes that were sold.
  await saveOrderBeforePayment({ ...bill, salesNum });
  const sale = {
    ...toSaleInput(payment, salesNum, bill.orderCharges ?? bill.charges),
    grandTotal: bill.orderTotal,
  };
  await saveAndQueueSale(sale, updateSavedOrders);
}

function toSaleInput(
  payment: Payment,
  salesNum: string,
  charges: Charges,
): Omit<SaleInput, "grandTotal"> {
  const { bill, guests, delivery, method, clientId, cash, change } = payment;
  const { approvalCode, voucherCode, proofUrl } = payment;
  const { mode, table: tableId, items } = bill;
  return {
    method,
    salesNum,
    clientId,
    items,
    payments: payment.payments,
    discountTotal: payment.discount,
    ...toSaleFields({ guests, charges, delivery }),
    ...(cash !== undefined && { cash }),
    ...(change !== undefined && { change }),
    ...withoutEmptyFields({ approvalCode, voucherCode, tableId, mode, proofUrl }),
  };
}

/**
 * Saves the order of a sale that isn't fully paid, so that the rest can be paid later. If the
 * payment is a share and the order is saved already, nothing is changed. `isOlder`: replaces the
 * saved order even then. That order was saved before the first payment of a sale that was made by
 * moving dishes. It may lack dishes or have another table.
 */
async function savePartlyPaidOrder(
  bill: PayBill,
  salesNum: string,
  isOlder: boolean,
): Promise<void> {
  if (isShareOfSale(bill) && !isOlder && (await isBillSaved(salesNum))) return;
  await saveOrderBeforePayment({ ...bill, salesNum });
}

function toSuccess(
  payment: Payment,
  salesNum: string,
  splitPaid: SuccessParams["splitPaid"],
): SuccessParams {
  const { bill, guests, delivery, method, change, tip, approvedBy } = payment;
  const { clientId, voucherCode, approvalCode } = payment;
  const cash = getCashReceived(payment);
  const { items } = bill;
  const isShare = isShareOfSale(bill);
  const charges = (isShare && bill.orderCharges) || bill.charges;
  return {
    ...toBillFields({ ...bill, salesNum: "", voucher: null, guests, charges, delivery }),
    total: isShare ? bill.orderTotal : payment.grandTotal,
    method,
    orderNo: salesNum,
    items,
    discount: payment.discount,
    ...(cash !== undefined && { cash }),
    ...(change !== undefined && { change }),
    ...withoutEmptyFields({ clientId, voucherCode, approvalCode }),
    ...(isShare ? {} : withoutEmptyFields({ tip, approvedBy })),
    ...payment.shown,
    ...(splitPaid && { splitPaid }),
  };
}

/** The part of the handed-over amount that was cash; undefined if that amount isn't known. */
function getCashReceived({ cash, payments }: Payment): number | undefined {
  const nonCashPayments = payments.filter(({ method }) => !isCash(method));
  return cash === undefined ? undefined : cash - sumOfSplits(nonCashPayments);
}
