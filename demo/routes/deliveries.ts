/*
 * Takes in deliveries, moves them from status to status and searches them. A pushed order starts
 * as OUTSTANDING; createStatusRoute makes a route for each later status, and createSearchRoute
 * makes the two lists. They share the merchant's deliveries array and change its objects in place,
 * so a delivery must be in that array before a status route can find it.
 */
import { type JsonRecord, readRecord, readText, readWhole } from "../../src/base/reading";
import type { DemoDelivery } from "../deliveries";
import { pageOf, withSyncDate } from "../pagedList";
import { ok, type Route, refuse } from "../route";

const SERVICE = "erp/zun-delivery";

export const deliveryRoutes: Route[] = [
  createStatusRoute("approve", "APPROVED", () => ({ approved: true })),
  createStatusRoute("create-booking", "BOOKED", (delivery, { courier, slot }) => {
    // ||= writes only while the booking id is empty, so a repeated request keeps the first one.
    // Order 17 gets "BOOK-17".
    delivery.bookingId ||= `BOOK-${delivery.orderId}`;
    return { bookingId: delivery.bookingId, courier, slot };
  }),
  createStatusRoute("schedule-order", "SCHEDULED", ({ orderId }, { slot, schedule }) => ({
    scheduleId: `JDW-${orderId}`,
    slot: slot ?? schedule,
  })),
  createStatusRoute("finish-by-outlet", "DELIVERED", () => ({ finished: true })),
  {
    method: "POST",
    path: `${SERVICE}/push-data`,
    handle({ body }, { deliveries }) {
      const sent = readRecord(body);
      const orderId = readText(sent.orderId);
      if (!orderId) return refuse(422, "VALIDATION_ERROR", "Nomor order wajib diisi.");
      // An order that is pushed again is neither added twice nor overwritten. The answer then
      // gives its current status, which may be further on than OUTSTANDING.
      const existing = deliveries.find((delivery) => delivery.orderId === orderId);
      if (!existing) {
        deliveries.push({
          orderId,
          branchId: readText(sent.branchId),
          bookingId: "",
          customerName: readText(sent.customerName),
          subtotal: readWhole(sent.subtotal),
          ongkir: readWhole(sent.ongkir),
          grandTotal: readWhole(sent.grandTotal),
          status: "OUTSTANDING",
        });
      }
      return ok({ orderId, received: true, status: existing?.status ?? "OUTSTANDING" });
    },
  },
  createSearchRoute(
    "search-ongoing",
    (status) => status !== "OUTSTANDING" && status !== "DELIVERED",
  ),
  createSearchRoute("search-outstanding", (status) => status === "OUTSTANDING"),
];

/**
 * Makes a route that changes a delivery's status. The request names the delivery by its booking or
 * its order.
 */
function createStatusRoute(
  op: string,
  status: DemoDelivery["status"],
  apply: (delivery: DemoDelivery, body: JsonRecord) => JsonRecord,
): Route {
  return {
    method: "POST",
    path: `${SERVICE}/${op}`,
    handle(request, { deliveries }) {
      const body = readRecord(request.body);
      const { bookingId, orderId, orderNo } = body;
      // An empty booking id must count as absent: new deliveries have an empty one, so comparing
      // it would pick the first delivery without a booking. Of the two order fields, orderNo goes
      // before orderId.
      const delivery = deliveries.find((each) =>
        bookingId ? each.bookingId === bookingId : each.orderId === (orderNo ?? orderId),
      );
      if (!delivery) return refuse(404, "DELIVERY_NOT_FOUND", "Pengantaran tidak ditemukan.");
      delivery.status = status;
      const { orderId: order, bookingId: booking } = delivery;
      // The fields from apply come last so that they win. On a first booking, `booking` was read
      // before apply set the id and is still empty, and the bookingId that apply returns replaces
      // it.
      return ok({ orderId: order, bookingId: booking, status, ...apply(delivery, body) });
    },
  };
}

function createSearchRoute(
  op: string,
  isMatch: (status: DemoDelivery["status"]) => boolean,
): Route {
  return {
    method: "POST",
    path: `${SERVICE}/${op}`,
    handle({ body }, { deliveries }) {
      const { branchId, orderNo, page } = readRecord(body);
      // The branch must match exactly, while the order number narrows the list only if it was
      // sent.
      const found = deliveries.filter(
        (each) =>
          isMatch(each.status) &&
          each.branchId === branchId &&
          (!orderNo || each.orderId === orderNo),
      );
      // If the request names one order, the app reads this status instead of the list.
      const list = pageOf(found.map(withSyncDate), page);
      // The status comes from all matches and not from the page, so it doesn't depend on the page
      // number. It is undefined if nothing matched.
      return ok({ ...list, ...(orderNo ? { status: found[0]?.status } : {}) });
    },
  };
}
