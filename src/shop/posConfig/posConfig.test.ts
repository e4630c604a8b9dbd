import { PAYMENT_METHODS_DEFAULT } from "./paymentMethods";
import { parseRequirePaymentProof, parseRequireProof } from "./paymentProof";
import { readPosConfig } from "./posConfig";

test("a terminal without settings gets the default values", () => {
  expect(readPosConfig({})).toEqual({
    stockAlertEnabled: true,
    defaultLowStockThreshold: 5,
    timerDefaultLimitMin: 90,
    timerWarnBeforeMin: 10,
    posBehavior: {},
    memberLookupEnabled: true,
    paymentMethods: PAYMENT_METHODS_DEFAULT,
    requirePaymentProof: false,
    deliveryFee: { base: null, perKm: null, min: null, max: null },
    roundingStep: null,
    workforce: { requirePinForPos: false, requireCashRegisterForPos: false },
    printDestinations: [],
  });
});

test.each([
  ["12.5", 13],
  [-3, 5],
  ["abc", 5],
  [null, 0],
  [0, 0],
])("a low-stock threshold of %j is %p", (value, expected) => {
  const config = readPosConfig({ stock: { defaultLowStockThreshold: value } });
  expect(config.defaultLowStockThreshold).toBe(expected);
});

test.each([
  ["", null],
  [0, null],
  [-50, null],
  [100.4, 100],
  ["500", 500],
])("a rounding step of %j is %p", (value, expected) => {
  expect(readPosConfig({ roundingStep: value }).roundingStep).toBe(expected);
});

test("a delivery fee keeps its decimals, and a negative one counts as not set", () => {
  const deliveryFee = { base: "15000", perKm: 2500.5, min: -1, max: "" };
  expect(readPosConfig({ deliveryFee }).deliveryFee).toEqual({
    base: 15000,
    perKm: 2500.5,
    min: null,
    max: null,
  });
});

test("print destinations are cleaned up, and those without an id are left out", () => {
  const printDestinations = [
    { id: "3", name: " Bar ", role: " Kitchen ", copies: 0, receiptTemplateId: "" },
    { id: 4, copies: 2.6, template_type: "BILL", selected: true, receiptTemplateId: "12" },
    { id: "bar" },
    null,
  ];
  const rest = { name: "", role: "", templateType: "", selected: false, receiptTemplateId: null };
  expect(readPosConfig({ printDestinations }).printDestinations).toEqual([
    { ...rest, id: 3, name: "Bar", role: "kitchen", copies: 1 },
    { ...rest, id: 4, copies: 3, templateType: "BILL", selected: true, receiptTemplateId: 12 },
  ]);
});

test.each([
  [{ requirePaymentProof: "ya" }, true],
  [{ requirePaymentProof: true, posBehaviorSettings: { proof_required: 0 } }, true],
  [{ posBehaviorSettings: { proof_required: 0 }, payment: { proofRequired: true } }, false],
  [{ proofRequired: "sometimes", paymentSettings: { requirePaymentProof: true } }, true],
  ["ya", false],
])("%j requires a photo of the payment: %p", (config, expected) => {
  expect(parseRequirePaymentProof(config)).toBe(expected);
});

test("the complete settings may require the photo in one more section", () => {
  const config = { pos_behavior: { proofRequired: 1 } };
  expect(parseRequireProof(config)).toBe(true);
  expect(parseRequirePaymentProof(config)).toBe(false);
});
