import {
  customerIdFromLocalKey,
  isAliasMemberId,
  isMemberViewChanged,
  localMemberKeyForCustomer,
  maskMemberName,
  parseCustomerId,
  parseMemberLookupEnabled,
  parseSettleMemberBlock,
  snapshotFromParsed,
} from "./memberIdentity";

test.each([
  [42, 42],
  [" 0042 ", 42],
  ["9007199254740991", 9007199254740991],
  ["9007199254740992", null],
  [2 ** 53, null],
  [0, null],
  [4.5, null],
  ["4.5", null],
  ["-42", null],
  ["4 2", null],
  ["", null],
  [undefined, null],
  [true, null],
])("the customer id in %p is %p", (value, expected) => {
  expect(parseCustomerId(value)).toBe(expected);
});

test("a customer's local key can be turned back into the customer's id", () => {
  expect(localMemberKeyForCustomer(42)).toBe("MC42");
  expect(localMemberKeyForCustomer("42" as unknown as number)).toBeNull();
  expect(localMemberKeyForCustomer(4.5)).toBeNull();
  expect([" MC42 ", "MC0042"].map(customerIdFromLocalKey)).toEqual([42, 42]);
  expect(["mc42", "MC", "MC0", "MC-42", "42", null].filter(customerIdFromLocalKey)).toEqual([]);
});

test("a member id that isn't a customer id is an alias", () => {
  expect(["MC42", "01JB", "0", 0].every(isAliasMemberId)).toBe(true);
  expect(["42", 42, "", "  ", null, undefined].some(isAliasMemberId)).toBe(false);
});

const member = { customerId: 17, nameMasked: "Sari D***", pointsBalance: 121, vouchersValid: 0 };
const sent = {
  customer_id: "17",
  name_masked: "Sari D***",
  points_balance: "120.6",
  vouchers_valid: -2,
};

test.each([
  [{ data: { member: sent } }, { member }],
  [{ data: "OK", member: sent }, { member }],
  [{ data: { member: sent, memberDropped: "EXPIRED" } }, { member, memberDropped: "EXPIRED" }],
  [{ data: { memberDropped: " EXPIRED " } }, { memberDropped: "EXPIRED" }],
  [{ data: { memberDropped: "  " } }, null],
  [{ member: { customerId: "abc" } }, null],
  ["OK", null],
])("from the payment answer %j it reads the member data %j", (answer, expected) => {
  expect(parseSettleMemberBlock(answer)).toEqual(expected);
});

test("a member's data count as changed if the backend has other values", () => {
  const shown = snapshotFromParsed({ member });
  const nobody = { customerId: null, pointsBalance: null, vouchersValid: null, dropped: false };
  const dropped = snapshotFromParsed({ memberDropped: "EXPIRED" });
  expect(dropped).toEqual({ ...nobody, dropped: true });
  expect(snapshotFromParsed({ member, memberDropped: "EXPIRED" })).toEqual({
    customerId: 17,
    pointsBalance: 121,
    vouchersValid: 0,
    dropped: true,
  });
  expect(snapshotFromParsed({})).toBeNull();

  expect(isMemberViewChanged(shown, dropped)).toBe(true);
  expect(isMemberViewChanged(nobody, shown)).toBe(true);
  expect(
    isMemberViewChanged(shown, snapshotFromParsed({ member: { ...member, pointsBalance: 90 } })),
  ).toBe(true);
  expect(isMemberViewChanged({ ...nobody, customerId: 17 }, shown)).toBe(false);
  expect(isMemberViewChanged(null, dropped)).toBe(false);
});

test.each([
  ["  Sari  Dewi Lestari ", "Sari D*** L***"],
  ["Al Beta", "*** B***"],
  ["Xi", "***"],
  ["Ratna", "Ratna"],
  ["  ", ""],
  [null, ""],
])("masks the name %p as %p", (name, expected) => {
  expect(maskMemberName(name)).toBe(expected);
});

test.each([
  [undefined, true],
  [{}, true],
  [{ memberLookupEnabled: "perhaps" }, true],
  [{ memberLookupEnabled: " Tidak " }, false],
  [{ memberLookupEnabled: 0 }, false],
  [{ posBehavior: { memberLookupEnabled: false } }, false],
  [{ posBehaviorSettings: {}, posBehavior: { memberLookupEnabled: false } }, true],
  [{ memberLookupEnabled: true, posBehavior: { memberLookupEnabled: false } }, true],
])("with the configuration %j members can be looked up: %p", (posConfig, expected) => {
  expect(parseMemberLookupEnabled(posConfig)).toBe(expected);
});
