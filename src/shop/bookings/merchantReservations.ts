import { ApiPath } from "../../backend/api/apiPath";
import {
  type OperationResult,
  pathWithId,
  pullRows,
  sendOperation,
  toOperationResult,
} from "../../backend/api/merchantRequest";
import type { WireResult } from "../../backend/api/requestResult";
import { uuidv7 } from "../../base/ids";
import {
  firstNonNull,
  isRecord,
  type JsonRecord,
  readId,
  readName,
  readRecord,
  readText,
  readWhole,
} from "../../base/reading";

/** A reservation as the backend sends it. It wasn't made on this device. */
export type ServerReservation = {
  id: number;
  status: string;
  displayStatus: string;
  partySize: number;
  date: string;
  time: string;
  table: string;
  name: string;
  phone: string;
  note: string;
  email: string;
  orderId: number | null;
};

export function pullServerReservations(limit = 100): Promise<WireResult<ServerReservation[]>> {
  const params = { limit: Math.min(200, Math.max(1, readWhole(limit))) };
  return pullRows(ApiPath.merchantResvList, params, "rows", readReservation);
}

function readReservation(row: JsonRecord): ServerReservation | null {
  const id = readId(firstNonNull(row, "id", "reservationId", "reservation_id"));
  if (id === null) return null;
  const text = (...names: string[]) => readText(firstNonNull(row, ...names));
  const customer = readRecord(isRecord(row.customer) ? row.customer : row.Customer);
  return {
    id,
    status: text("status", "Status"),
    displayStatus: text("displayStatus", "display_status", "displayStatusText"),
    partySize: readWhole(firstNonNull(row, "partySize", "party_size", "pax")),
    date: text("reservationDate", "reservation_date", "date"),
    time: text("reservationTime", "reservation_time", "time"),
    table: text("tableNumber", "table_number", "table"),
    name: readName(customer.name ?? text("customerName", "customer_name")) || "-",
    phone: readText(customer.phone ?? text("customerPhone", "customer_phone")),
    note: text("notes", "note"),
    email: readText(customer.email ?? text("customerEmail", "customer_email")),
    orderId: readId(readRecord(row.order).id ?? firstNonNull(row, "orderId", "order_id")),
  };
}

export async function cancelServerReservation(
  reservationId: number,
  reason?: string,
): Promise<WireResult<OperationResult>> {
  const path = pathWithId(ApiPath.merchantResvCancel, reservationId);
  const body = { reason: reason || undefined };
  return toOperationResult(
    await sendOperation(reservationId, path, { method: "PUT", body, idempotencyKey: uuidv7() }),
  );
}

/**
 * Translates the backend's status of a reservation into the status of a booking: "SEATED" becomes
 * "Datang". null if the guests won't come, for example because the reservation was cancelled.
 */
export function mapResvStatusToLocal(
  status: unknown,
  displayStatus: unknown,
): "Terjadwal" | "Datang" | "Selesai" | null {
  const text = `${readText(status)} ${readText(displayStatus)}`.toUpperCase();
  if (/CANCEL|BATAL|NO_SHOW|NOSHOW|EXPIRED|KADALUARSA/.test(text)) return null;
  if (/COMPLET|SELESAI|DONE/.test(text)) return "Selesai";
  return /SEATED|DATANG|ACCEPT|CHECKED_IN/.test(text) ? "Datang" : "Terjadwal";
}
