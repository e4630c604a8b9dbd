import {
  isDeliveryChannelLabel,
  isPosModeOffered,
  normalizeMerchantType,
  posModesFor,
  readMerchantTypeFromLoginBody,
} from "./merchantType";

test.each([
  [" produk ", "PRODUCT"],
  ["Jasa", "SERVICE"],
  ["retail-shop", "RESTAURANT"],
  ["F&B", "RESTAURANT"],
  [null, "RESTAURANT"],
])("a merchant of the type %j is a %s", (value, expected) => {
  expect(normalizeMerchantType(value)).toBe(expected);
});

test("without delivery a restaurant sells on the spot, by the names that the cashier knows", () => {
  const modes = posModesFor("restaurant").filter((mode) => !isDeliveryChannelLabel(mode));
  expect(modes).toEqual(["DINE IN", "TAKE AWAY"]);
  expect(posModesFor("layanan")).toEqual(["IN STORE SERVICE"]);
});

test.each([
  ["Delivery", true],
  ["Antar Jemput", true],
  ["Go-Food", false],
  ["DINE IN", false],
])("%s brings something to the customer: %p", (label, expected) => {
  expect(isDeliveryChannelLabel(label)).toBe(expected);
});

test.each([
  ["F&B", " dine in ", true],
  ["F&B", "DINE_IN", false],
  ["retail", "DINE IN", false],
  ["retail", "", false],
])("a merchant of the type %s offers %j: %p", (type, mode, expected) => {
  expect(isPosModeOffered(type, mode)).toBe(expected);
});

test.each([
  [{ terminal: { merchanttype: " retail " } }, "retail"],
  [
    { merchantType: " ", session: { merchant_type: "jasa" }, merchant: { merchantType: "x" } },
    "jasa",
  ],
  ["retail", ""],
  [null, ""],
])("the answer %j to a sign-in names the type %j", (body, expected) => {
  expect(readMerchantTypeFromLoginBody(body)).toBe(expected);
});
