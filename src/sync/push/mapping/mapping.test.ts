/*
 * Checks, without a backend, how queued entries become requests: the order types and items of
 * sales, a guest's payment, operations on existing orders, and the older routes. The tables pair
 * an input with its expected result. For merchant operations, the whole request is written as one
 * text, so a row also fixes the verb, the idempotency key and the order of the body's fields. Rows
 * for blocked operations have the reason instead.
 */
import type { OutboxKind } from "../../../backend/outbox/outboxItem";
import type { JsonRecord } from "../../../base/reading";
import { krMerchantOp } from "./merchantOperation";
import { pathFor } from "./olderRoutes";
import { krPosItems, krPosOrderType, toKrPosRequest } from "./sale";

// The same mode can differ by merchant: take-away suits a restaurant but not a service, and
// delivery becomes TAKEAWAY only for a restaurant. A restaurant's empty mode matches no pattern
// and falls through to DINE_IN. Case and repeated spaces must not matter.
test.each([
  ["RESTAURANT", "Take Away", "TAKEAWAY"],
  ["RESTAURANT", "GRABFOOD", "TAKEAWAY"],
  ["RESTAURANT", "", "DINE_IN"],
  ["RESTAURANT", "home-service", "UNSUPPORTED"],
  ["Retail", "IN STORE ORDER", "IN_STORE_ORDER"],
  ["PRODUCT", "DELIVERY", "UNSUPPORTED"],
  ["jasa", "in  store service", "IN_STORE_SERVICE"],
  ["SERVICE", "TAKE AWAY", "UNSUPPORTED"],
])(
  "a %s merchant's sale with the mode %j has the order type %s",
  (merchantType, mode, orderType) => {
    expect(krPosOrderType(mode, merchantType)).toBe(orderType);
  },
);

test("dishes of the menu have their changes as a note, and custom dishes have a price", () => {
  // Only the first id is usable, and its zeros and spaces are dropped. The third is above the
  // largest integer that a JavaScript number holds exactly, 9007199254740991, so its line must
  // become a custom dish instead of pointing to a wrong one.
  const lines = [
    { menuId: " 0012 ", qty: "2", discount: 2000, modifiers: [{ name: "Oat" }, {}], note: " hot " },
    { menuId: "custom-1", qty: 3, price: 10000, discount: 1000, modifiers: [{ price: 500 }] },
    { menuId: "9007199254740993", name: "Jus", qty: 0, price: 100, discount: 500 },
  ];
  const notes = "hot; +Oat; +modifier; disc-2000";
  // The second line costs (10000 + 500) * 3 - 1000 = 30500, which is 10166.67 for each piece and
  // rounds to 10167. In the third, the quantity 0 counts as 1, and 100 - 500 is raised to 0.
  expect(krPosItems(lines)).toEqual([
    { type: "MENU", menuId: 12, quantity: 2, notes, addons: [] },
    { type: "CUSTOM", customName: "Item", customPrice: 10167, quantity: 3, addons: [] },
    { type: "CUSTOM", customName: "Jus", customPrice: 0, quantity: 1, addons: [] },
  ]);
});

test("a guest's payment is sent if the backend has the split bill", () => {
  const payments = [{ method: "Non Tunai", amount: 30000, approvalCode: "A1" }];
  const payload = { op: "group-payment", orderId: "57", payments };
  expect(toKrPosRequest("order", payload, "i1")).toBeNull();
  // "Non Tunai" is neither QRIS nor cash, so it counts as a card and nothing is tendered.
  expect(toKrPosRequest("order", { ...payload, share_id: "s1" }, "i1")).toEqual({
    path: "api/merchant/orders/57/group-bill/payments",
    body: {
      shareId: "s1",
      paymentMethod: "CARD_ON_COUNTER",
      amount: 30000,
      tenderedAmount: 0,
      idempotencyKey: "i1",
      notes: "A1",
    },
  });
});

/**
 * Trimmed before it is cut to 20 characters, so the leading space takes up none of them.
 */
const to = " Teras Belakang Kolam Renang 12 ";

// Refund amounts of 0.4, -1 and "all" all end up below 1 and are blocked, whereas a refund without
// an amount is sent. A settlement of exactly 0 passes, but a missing amount doesn't. A
// `changeAmount` of null is sent as 0, and an undefined one is left out.
test.each<[JsonRecord, string]>([
  [
    { op: "pos-settle", method: " qris ", amount: 25000, changeAmount: null, clientId: "c1" },
    'POST pos/payment c1 {"orderId":88,"paymentMethod":"QRIS","amountPaid":25000,"changeAmount":0}',
  ],
  [
    { op: "pos-refund", reason: " wrong " },
    'POST pos/refund m1 {"orderId":88,"reason":"wrong","idempotencyKey":"m1"}',
  ],
  ...[0.4, -1, "all"].map((amount): [JsonRecord, string] => [
    { op: "pos-refund", amount },
    "refund butuh nominal > 0",
  ]),
  [{ op: "pos-void" }, "POST 88/void m1 {}"],
  [{ op: "pos-status", target: "ready" }, 'PUT 88/status m1 {"status":"READY"}'],
  [
    { op: "move-table-kr", to },
    'POST 88/move-table m1:move:Teras Belakang Kolam {"tableNumber":"Teras Belakang Kolam"}',
  ],
  [
    { op: "pos-settle", method: "tunai", amountPaid: 1 },
    "settle butuh method enum BE + nominal > 0",
  ],
  [
    { op: "pos-settle", method: "CASH_ON_COUNTER", amountPaid: 0, voucherCode: "GIFT25" },
    'POST pos/payment m1 {"orderId":88,"paymentMethod":"CASH_ON_COUNTER","amountPaid":0,"voucherCode":"GIFT25"}',
  ],
  [
    { op: "pos-settle", method: "CASH_ON_COUNTER", amountPaid: 0 },
    'POST pos/payment m1 {"orderId":88,"paymentMethod":"CASH_ON_COUNTER","amountPaid":0}',
  ],
  [{ op: "pos-settle", method: "QRIS" }, "settle butuh method enum BE + nominal > 0"],
  [{ op: "pos-status", target: "Cancelled" }, "target status invalid (CANCELLED)"],
  [{ op: "pos-void", serverId: "019b8a45-1" }, "tanpa id order server (BLOCKED, bukan kirim buta)"],
])("the operation %j is sent as %s", (payload, expected) => {
  const item = { id: "m1", kind: "other", createdAt: "", status: "antre" } as const;
  // The row's payload comes last, so that it can replace the order id, as the last row does.
  const request = krMerchantOp({ ...item, payload: { serverId: " 88 ", ...payload } });
  if (!request || "blocked" in request) {
    expect(request).toEqual({ blocked: `posWire: ${expected}` });
    return;
  }
  const { verb = "POST", path, idempotencyKey, body } = request;
  const shortPath = path.replace("api/merchant/orders/", "");
  // `JSON.stringify` leaves out undefined fields, so a field that is present but undefined doesn't
  // show here.
  expect(`${verb} ${shortPath} ${idempotencyKey} ${JSON.stringify(body)}`).toBe(expected);
});

// The order of the checks matters: "be-cash-open" has no older route even with a table,
// "move-items" wins over its table, and the unknown "insert" falls back to it.
test.each<[OutboxKind, JsonRecord, string | undefined]>([
  ["receipt", {}, "sales/receipt-email"],
  ["order", { action: "void" }, "order/finish"],
  ["order", { table: "tr_branchexpense" }, "v1/push/branch-expenses"],
  ["other", { op: "be-cash-open", table: "tr_saleshead" }, undefined],
  ["other", { op: "move-items", table: "tr_saleshead" }, "order/move-items"],
  ["other", { op: "insert", table: "tr_saleshead" }, "order/finish"],
  ["other", { kind: "deposit-topup" }, "member-deposit-withdrawal/topup"],
  ["other", { kind: "deposit-withdraw" }, undefined],
])("the entry %s %j is sent to %s", (kind, payload, path) => {
  expect(pathFor(kind, payload)).toBe(path);
});
