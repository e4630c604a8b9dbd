import { classify409 } from "./conflict";

test.each([
  ["display", { code: "sale_display_conflict" }],
  ["display", { error: "SALE_DISPLAY_CONFLICT", message: "Display number already exists" }],
  ["display", { data: { message: "display-no already exists" } }],
  ["duplicate", { message: "Order already exists" }],
  ["duplicate", { error: { data: { existingClientId: "c1" } }, message: "display no taken" }],
  ["duplicate", { error: "ORDER_EXISTS", existingOrderId: 57, existingClientId: "c1" }],
  ["duplicate", "Order sudah ada"],
  ["duplicate", { error: "IDEMPOTENCY_KEY_REUSED", message: "Kunci ini milik permintaan lain." }],
  ["duplicate", { error: { message: "UNIQUE constraint failed:\n client_id" } }],
  ["unknown", { existingClientId: "c2" }],
  ["unknown", { message: "Client session does not exist" }],
  ["unknown", { code: "CLIENT_NOT_EXISTS" }],
  ["unknown", "Unique client tidak ada"],
  ["unknown", null],
])('the conflict is "%s" for the answer %j', (kind, body) => {
  expect(classify409(body, "c1").kind).toBe(kind);
});

test("if the answer has several codes, the first field name in the list counts, wherever it is", () => {
  const body = { name: "Conflict", error: { code: "TABLE_TAKEN" } };
  expect(classify409(body, "")).toEqual({ kind: "unknown", code: "TABLE_TAKEN" });
});
