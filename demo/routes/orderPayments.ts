import { readList, readRecord, readText, readWhole } from "../../src/base/reading";
import { maskMemberName } from "../../src/shop/members/memberIdentity";
import { BACKEND_METHODS } from "../../src/shop/sales/backendMethod";
import { type DemoCustomer, localMemberKeyOf } from "../customers";
import { checkOwnerPin, createOrderHandler } from "../orderRequest";
import { type DemoPayment, markPaid } from "../orders";
import { netPaidOf, refundAmount, unvoidedDishesOf, worthOf } from "../refunds";
import { ok, type Route, refuse } from "../route";
import { discountOn, findVoucher, redeemVoucher } from "../vouchers";

export const orderPaymentRoutes: Route[] = [
  {
    method: "POST",
    path: "api/merchant/orders/pos/payment",
    handle: createOrderHandler((order, body, merchant) => {
      const method = readMethod(body.paymentMethod);
      const amount = readWhole(body.amountPaid);
      if (!method || amount < 0) return refuseInput();
      // The code isn't "ORDER_CLOSED": the till would take that for a payment that is already
      // booked.
      if (order.status === "CANCELLED") {
        return refuse(409, "ORDER_CANCELLED", "Order sudah dibatalkan.");
      }
      if (order.paymentStatus !== "UNPAID") return refusePaid();
      order.isBilled = true;
      const branch = merchant.branches.find(({ id }) => id === order.branchId);
      const needsPin = branch?.posConfig.posBehaviorSettings.requirePinForPayment;
      const refusal = needsPin || body.pin ? checkOwnerPin(body.pin, merchant) : undefined;
      if (refusal) return refusal;

      order.payments.push({
        method,
        amount,
        parts: readParts(body.payments),
        tip: readWhole(body.tipAmount),
        paidAt: new Date().toISOString(),
        cashSessionId: readWhole(body.cashSessionId) || undefined,
        proofUrl: readText(body.proofUrl) || undefined,
      });
      markPaid(order);
      const voucher = findVoucher(merchant.floor, readText(body.voucherCode));
      if (voucher?.branchId === order.branchId) {
        redeemVoucher(merchant.floor, voucher, order.clientId || order.orderNumber);
        const amount = voucher.isForDelivery
          ? 0
          : discountOn(voucher, worthOf(unvoidedDishesOf(order, merchant)));
        order.voucher = { code: voucher.code, amount };
      }
      // A sale that a till has made gets the total that the till sends.
      if (order.source === "POS") order.total = amount;

      const paid = { orderId: order.id, paymentStatus: order.paymentStatus };
      if (!body.customerId) return ok(paid);
      const customer = merchant.customers.find(({ id }) => id === body.customerId);
      if (customer) order.memberId = readText(localMemberKeyOf(customer));
      return ok({
        ...paid,
        ...(customer
          ? { member: recordPurchase(customer, amount) }
          : { memberDropped: "NOT_FOUND" }),
      });
    }),
  },
  {
    method: "POST",
    path: "api/merchant/orders/pos/refund",
    handle: createOrderHandler((order, body, merchant, request) => {
      const left = netPaidOf(order);
      const amount = body.amount ? readWhole(body.amount) : left;
      if (order.paymentStatus === "UNPAID") {
        return refuse(409, "ORDER_NOT_PAID", "Order belum dibayar.");
      }
      if (order.paymentStatus !== "PAID") {
        return refuse(409, "ORDER_ALREADY_REFUNDED", "Pembayaran sudah dikembalikan.");
      }
      if (amount < 0 || amount > left) return refuseInput();
      const refusal = checkOwnerPin(body.pin, merchant);
      if (refusal) return refusal;

      refundAmount(order, amount, merchant, request);
      order.reason = readText(body.reason);
      if (amount === left) order.paymentStatus = "REFUNDED";
      return ok({ orderId: order.id, paymentStatus: order.paymentStatus, refunded: amount });
    }),
  },
  {
    method: "POST",
    path: "api/merchant/orders/{id}/group-bill/payments",
    handle: createOrderHandler((order, body) => {
      const method = readMethod(body.paymentMethod);
      const amount = readWhole(body.amount);
      const shareId = readText(body.shareId);
      if (!method || amount <= 0 || !shareId) return refuseInput();
      if (order.payments.some((payment) => payment.shareId === shareId)) return refusePaid();

      order.payments.push({ method, amount, tip: 0, paidAt: new Date().toISOString(), shareId });
      const paid = order.payments.reduce((sum, payment) => sum + payment.amount, 0);
      if (paid >= order.total) markPaid(order);
      return ok({ orderId: order.id, shareId, paymentStatus: order.paymentStatus });
    }),
  },
];

function readParts(payments: unknown): DemoPayment["parts"] {
  const parts = readList(payments).map(readRecord);
  if (parts.length === 0) return undefined;
  return parts.map(({ method, amount }) => ({
    method: readText(method),
    amount: readWhole(amount),
  }));
}

const readMethod = (value: unknown) => BACKEND_METHODS.find((method) => method === value);

const refuseInput = () => refuse(422, "VALIDATION_ERROR", "Metode atau nominal tidak valid.");

const refusePaid = () =>
  refuse(409, "PAYMENT_ALREADY_RECORDED", "Pembayaran sudah tercatat sebelumnya.");

/** Adds a purchase to the customer's record. Members get ten points for each. */
function recordPurchase(customer: DemoCustomer, amount: number) {
  customer.orderCount += 1;
  customer.totalSpent += amount;
  if (customer.loyaltyMember) customer.pointsBalance += 10;
  const { id, name, pointsBalance, vouchersValid } = customer;
  return { customerId: id, nameMasked: maskMemberName(name), pointsBalance, vouchersValid };
}
