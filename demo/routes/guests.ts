/*
 * Lists and cancels reservations, searches customers and returns a fixed email setting. A
 * cancellation changes the reservation in the merchant's own array, so later lists show it.
 */
import { readWhole } from "../../src/base/reading";
import { isForBranch, ok, type Route, refuse } from "../route";

export const guestRoutes: Route[] = [
  {
    method: "GET",
    path: "api/merchant/reservations",
    handle({ query }, { reservations }) {
      const branchReservations = reservations.filter(
        ({ branchId }) => !query.branchId || branchId === query.branchId,
      );
      // A limit that reads as 0 becomes 100.
      return ok({ rows: branchReservations.slice(0, readWhole(query.limit) || 100) });
    },
  },
  {
    method: "PUT",
    path: "api/merchant/reservations/{id}/cancel",
    handle({ params }, { reservations }) {
      const reservation = reservations.find(({ id }) => String(id) === params.id);
      if (!reservation) {
        return refuse(404, "RESERVATION_NOT_FOUND", "Reservasi tidak ditemukan.");
      }
      if (reservation.status === "SEATED") {
        return refuse(409, "RESERVATION_SEATED", "Tamu sudah duduk di mejanya.");
      }
      // This must be read before the status is overwritten. Cancelling twice succeeds both times,
      // and the second answer has replayed set to true.
      const replayed = reservation.status === "CANCELLED";
      reservation.status = "CANCELLED";
      return ok({ id: reservation.id, status: reservation.status, replayed });
    },
  },
  {
    method: "GET",
    path: "api/merchant/customers/search",
    handle(request, { customers }) {
      const { query } = request;
      // Without a search text this is empty, and as every string includes the empty string, all
      // customers that pass the branch filter match.
      const text = (query.q ?? "").toLowerCase();
      const found = customers
        .filter((customer) => isForBranch(request, customer))
        .filter(({ name, email, phone }) =>
          [name, email, phone].some((each) => each.toLowerCase().includes(text)),
        );
      return ok(found.slice(0, readWhole(query.take) || 20));
    },
  },
  {
    method: "GET",
    path: "api/merchant/email-delivery-settings",
    handle: () => ok({ emailDeliverySettings: { sendInvoiceEmail: true } }),
  },
];
