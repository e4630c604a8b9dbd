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
])("the merchant type %j is read as %s", (value, expected) => {
  expect(normalizeMerchantType(value)).toBe(expected);
});

test("without delivery, a restaurant offers only dine-in and takeaway", () => {
  const modes = posModesFor("restaurant").filter((mode) => !isDeliveryChannelLabel(mode));
  expect(modes).toEqual(["DINE IN", "TAKE AWAY"]);
  expect(posModesFor("layanan")).toEqual(["IN STORE SERVICE"]);
});

test.each([
  ["Delivery", true],
  ["Antar Jemput", true],
  ["Go-Food", false],
  ["DINE IN", false],
])("%s is a delivery channel: %p", (label, expected) => {
  expect(isDeliveryChannelLabel(label)).toBe(expected);
});

test.each([
  ["F&B", " dine in ", true],
  ["F&B", "DINE_IN", false],
  ["retail", "DINE IN", false],
  ["retail", "", false],
])("for the merchant type %s, the sales mode %j is offered: %p", (type, mode, expected) => {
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
])("the answer %j to a sign-in has the merchant type %j", (body, expected) => {
  expect(readMerchantTypeFromLoginBody(body)).toBe(expected);
});
