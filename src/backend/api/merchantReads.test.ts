import type { DemoBackend } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { setServerEnv } from "../../session/server";
import {
  cancelServerReservation,
  mapResvStatusToLocal,
  pullServerReservations,
} from "../../shop/bookings/merchantReservations";
import { settlePosPayment } from "../../shop/orders/merchantOrders";
import {
  isInvoiceEmailEnabled,
  resetInvoiceEmailCache,
  sendPosReceiptEmail,
} from "../../shop/receipt/receiptEmail";
import { pullActiveOrders, pullServerHistory, searchServerCustomers } from "./merchantReads";

let backend: DemoBackend;

beforeEach(async () => {
  backend = await connectDevice();
  signIn(backend);
});
afterEach(() => backend.close());

const dataOf = async <T>(pull: Promise<{ ok: boolean; data?: T }>) => (await pull).data;
const queries = () => backend.requests.map(({ query }) => query);

test("lists the branch's active orders, and its paid ones", async () => {
  const active = await dataOf(pullActiveOrders());
  expect(active?.map(({ id }) => id)).toEqual([1201, 1202, 1203]);
  expect(active?.[1]).toEqual({
    id: 1202,
    orderNumber: "TO-1202",
    orderType: "DINE_IN",
    tableNumber: "A3",
    status: "ACCEPTED",
    total: 69000,
    customerName: "Hendra Gunawan",
    createdAt: expect.any(String),
    items: [
      { name: "Nasi Goreng Kampung", qty: 1, price: 45000 },
      { name: "Es Teh", qty: 2, price: 12000 },
    ],
  });
  expect(await dataOf(pullServerHistory())).toEqual([]);
  await settlePosPayment({ serverId: 1202, method: "QRIS", amountPaid: 69000 });
  expect(await dataOf(pullServerHistory(1000))).toMatchObject([
    { id: "1202", paymentStatus: "PAID", paymentMethod: "QRIS", items: [{ qty: 1 }, { qty: 2 }] },
  ]);
  expect(queries().at(-1)).toEqual({ branchId: "B001", limit: "500" });
});

test("if the backend has several names for a field, the first one with a value is read", async () => {
  const row = {
    order_id: "A-9",
    status: "completed",
    total_amount: "12500.5",
    items: [{ menu_name: "", name: "Teh", quantity: 0, price: 4999.5, note: " " }, 5],
  };
  backend.answerNext("GET api/merchant/orders/pos/history", { body: { data: [row, {}, null] } });
  expect(await dataOf(pullServerHistory())).toEqual([
    {
      id: "A-9",
      orderNumber: "A-9",
      orderType: "",
      status: "COMPLETED",
      paymentStatus: "",
      paymentMethod: "",
      tableNumber: "",
      customerName: "",
      subtotal: 0,
      discount: 0,
      tax: 0,
      total: 12501,
      createdAt: "",
      paidAt: "",
      items: [{ name: "-", qty: 1, price: 5000, note: " " }],
    },
  ]);
});

test("leaves out orders without a usable id", async () => {
  const body = `{"data": [{"id": 9007199254740993}, {"id": "57a"}, {"id": " 57 "}]}`;
  backend.answerNext("GET api/merchant/orders/active", { body });
  expect(await dataOf(pullActiveOrders())).toMatchObject([
    { id: 57, orderNumber: "SRV-57", customerName: "-" },
  ]);
});

test("a refused list is an error, an unanswered one is offline", async () => {
  const body = { error: "MAINTENANCE", message: "Nanti lagi" };
  backend.answerNext("GET api/merchant/orders/active", { status: 403, body });
  expect(await pullActiveOrders()).toEqual({
    ok: false,
    reason: "error",
    code: "403",
    message: "Server rejected: HTTP 403",
  });
  backend.answerNext("GET api/merchant/customers/search", { status: 403, body });
  expect(await searchServerCustomers("dewi")).toMatchObject({
    reason: "rejected",
    code: "MAINTENANCE",
    message: "Server rejected: Nanti lagi",
  });
  backend.answerNext("GET api/merchant/orders/active", { status: 503, body });
  expect(await pullActiveOrders()).toMatchObject({ ok: false, reason: "offline" });
  setServerEnv("prod");
  expect(await pullServerReservations()).toMatchObject({ ok: false, reason: "offline" });
  expect(await searchServerCustomers("  ")).toEqual({ ok: true, data: [] });
});

test("finds customers by name, and limits how many are requested", async () => {
  expect(await dataOf(searchServerCustomers(" dewi ", 80))).toEqual([
    {
      id: 101,
      name: "Dewi Anggraini",
      email: "dewi.anggraini@example.com",
      phone: "081200000101",
      orderCount: 34,
      totalSpent: 2415000,
      pointsBalance: 340,
      loyaltyMember: true,
    },
  ]);
  await searchServerCustomers("dewi", 0);
  expect(queries().map(({ take }) => take)).toEqual(["50", "20"]);
});

test("a reservation is listed, and can be cancelled once", async () => {
  const [first] = (await dataOf(pullServerReservations(0))) ?? [];
  expect(queries()).toEqual([{ branchId: "B001", limit: "1" }]);
  expect(first).toMatchObject({
    id: 301,
    time: "19:00",
    partySize: 4,
    table: "A5",
    name: "Rizky Ramadhan",
    phone: "081200000301",
    orderId: null,
  });
  expect(await dataOf(cancelServerReservation(301, "Hujan"))).toEqual({ replayed: false });
  expect(await dataOf(cancelServerReservation(301, "Hujan"))).toEqual({ replayed: true });
  expect(await cancelServerReservation(999)).toMatchObject({ code: "RESERVATION_NOT_FOUND" });
});

test.each([
  ["CONFIRMED", "", "Terjadwal"],
  ["SEATED", "", "Datang"],
  ["COMPLETED", undefined, "Selesai"],
  ["NO_SHOW", null, null],
  ["ACCEPTED", "Dibatalkan", null],
])(
  "a reservation with the status %p and the display status %p becomes %p",
  (status, displayStatus, expected) => {
    expect(mapResvStatusToLocal(status, displayStatus)).toBe(expected);
  },
);

test("sends a receipt by e-mail, but only to a valid address", async () => {
  expect(await sendPosReceiptEmail(1201, " dewi@mail.example.com ")).toEqual({
    ok: true,
    data: { queued: true },
  });
  expect(backend.requests[0]?.body).toEqual({ email: "dewi@mail.example.com" });
  for (const address of ["dewi@example", "de wi@example.com", "a@b@example.com", "@example.com"]) {
    expect(await sendPosReceiptEmail(1201, address)).toMatchObject({ reason: "blocked" });
  }
});

test("the e-mail setting is requested until the backend has answered once", async () => {
  resetInvoiceEmailCache();
  backend.answerNext("GET api/merchant/email-delivery-settings", { drop: "before" });
  expect(await isInvoiceEmailEnabled()).toBeNull();
  expect(await isInvoiceEmailEnabled()).toBe(true);
  expect(await isInvoiceEmailEnabled()).toBe(true);
  expect(backend.requests).toHaveLength(2);
  resetInvoiceEmailCache();
  backend.answerNext("GET api/merchant/email-delivery-settings", { body: { data: {} } });
  expect(await isInvoiceEmailEnabled()).toBe(false);
});
