import type { DemoBackend } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import {
  mapAppModeToKrOrderType,
  mapSaleItemsToPreviewItems,
  validatePosVoucherPreview,
} from "./voucherPreview";

const PREVIEW = "POST api/merchant/orders/pos/validate-voucher-preview";

let backend: DemoBackend;
beforeEach(async () => {
  backend = await connectDevice();
  signIn(backend);
});
afterEach(() => backend.close());

const items = [{ menuId: 12, subtotal: 80000.5 }];
const empty = {
  ok: false,
  amount: 0,
  label: "",
  eligibleSubtotal: 0,
  minSpend: 0,
  code: "NGOPI25",
  message: "",
  error: "",
  offline: false,
  status: 0,
};

test("the backend says what a voucher takes off the bill", async () => {
  expect(await validatePosVoucherPreview(" ngopi25 ", 80000.5, items, "", " a@b.test ")).toEqual({
    ...empty,
    ok: true,
    amount: 20000,
    label: "Diskon 25%, maks. Rp20.000",
    eligibleSubtotal: 80001,
    status: 200,
  });
  expect(backend.requests.at(-1)?.body).toEqual({
    voucherCode: "NGOPI25",
    subtotal: 80001,
    items: [{ menuId: 12, subtotal: 80001 }],
    orderType: "DINE_IN",
    tillCustomerEmail: "a@b.test",
  });
});

test.each([
  [
    { error: "MIN_ORDER", message: "Too low", details: { minOrderAmount: 75000 } },
    { minSpend: 75000, message: "Too low", error: "MIN_ORDER" },
  ],
  [
    { data: { error: "MIN_ORDER", message: "Too low", details: { minOrderAmount: 75000 } } },
    { minSpend: 75000, message: "Too low", error: "MIN_ORDER" },
  ],
  [
    { error: "CLOSED", details: { minOrderAmount: -5 } },
    { message: "CLOSED", error: "CLOSED" },
  ],
  [{}, {}],
])("a refusal with %j is passed on with its reason", async (body, expected) => {
  backend.answerNext(PREVIEW, { status: 422, body });
  expect(await validatePosVoucherPreview("NGOPI25", 10000, items)).toEqual({
    ...empty,
    ...expected,
    status: 422,
  });
});

test.each([
  [401, { error: "TOKEN_INVALID" }],
  [503, { error: "UNAVAILABLE" }],
])("an answer with the status %d doesn't refuse the voucher", async (status, body) => {
  const stop = backend.answerAlways(PREVIEW, { status, body });
  const preview = await validatePosVoucherPreview("NGOPI25", 10000, items);
  stop();
  expect(preview).toEqual({ ...empty, offline: true, status });
});

test("without an answer the result is offline, and without a bill nothing is sent", async () => {
  backend.answerNext(PREVIEW, { drop: "before" });
  expect(await validatePosVoucherPreview("ngopi25", 80000, items)).toEqual({
    ...empty,
    offline: true,
    status: 0,
  });
  expect(await validatePosVoucherPreview(" ", 80000, items)).toEqual({ ...empty, code: "" });
  expect(await validatePosVoucherPreview("ngopi25", 0, items)).toEqual(empty);
  expect(await validatePosVoucherPreview("ngopi25", 80000, [])).toEqual(empty);
  expect(backend.requests).toHaveLength(1);
});

test.each([
  [
    [
      {
        menuId: "12",
        basePrice: 10000,
        qty: 0,
        modifiers: [{ price: 500.5 }, {}],
        discount: 200,
      },
      { id: "M001", price: 5000, quantity: 2.5, discount: 99999 },
      { menuId: 7, basePrice: 1, voided: true },
      null,
    ],
    [
      { menuId: 12, subtotal: 10301 },
      { menuId: 0, subtotal: 0 },
    ],
  ],
  // As a JavaScript number, this would be the id of another dish.
  [[{ id: "9007199254740993", price: 1000, qty: 3 }], [{ menuId: 0, subtotal: 3000 }]],
  [[{ voided: true }], null],
  [[], null],
  [undefined, null],
])("turns the lines %j into lines for the backend", (lines, expected) => {
  expect(mapSaleItemsToPreviewItems(lines)).toEqual(expected);
});

test.each([
  ["", "DINE_IN"],
  [" dine in ", "DINE_IN"],
  ["TAKE AWAY", "TAKEAWAY"],
  ["take-away", "TAKEAWAY"],
  ["GrabFood", "DELIVERY"],
  ["IN STORE - SERVICE", "IN_STORE_SERVICE"],
  ["Katering", "KATERING"],
])("the backend's name for the sales mode %p is %s", (label, expected) => {
  expect(mapAppModeToKrOrderType(label)).toBe(expected);
});
