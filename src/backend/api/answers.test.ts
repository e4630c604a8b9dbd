import { beErrorOf, errorCodeOf, isReplaySuccess, unwrap } from "./answers";

test.each([
  [
    { success: false, data: null },
    { success: false, data: {} },
  ],
  [{ data: [1] }, { success: true, data: [1] }],
  [[1], { success: true, data: [1] }],
  [null, { success: true, data: null }],
])("reads the data of the answer %j", (body, expected) => {
  expect(unwrap(body)).toEqual(expected);
});

test.each([
  [{ data: { error: "A" }, error: "B" }, "A"],
  [{ data: {}, error: "B" }, "B"],
  [{ error: 5 }, ""],
  [{ error: { code: "PIN_REQUIRED" } }, "PIN_REQUIRED"],
  [{ data: { code: "PIN_REQUIRED" }, error: "Unauthorized" }, "PIN_REQUIRED"],
  [{ error: "PIN_REQUIRED", code: "UNAUTHORIZED", data: {} }, "PIN_REQUIRED"],
  [{ error: { code: "CLOSED" }, data: { code: "ORD_2" } }, "CLOSED"],
  // The data of the answer may have a code of their own, such as a voucher's.
  [{ name: "Not Found", code: "E404", message: "?", data: { code: "NGOPI25" } }, ""],
  [null, ""],
])("the error code of %j is %p", (body, expected) => {
  expect(errorCodeOf(body)).toBe(expected);
});

test.each([
  [
    { error: { code: "X" }, data: { code: "Y" } },
    { code: "X", message: "" },
  ],
  [
    { errorCode: " ", name: "Z", msg: " Ditolak " },
    { code: "Z", message: "Ditolak" },
  ],
  [
    { code: 42, detail: "Habis" },
    { code: "42", message: "Habis" },
  ],
  [
    { error: "PIN_REQUIRED", message: "PIN?" },
    { code: "PIN_REQUIRED", message: "PIN?" },
  ],
  [
    { name: "Not Found", code: 0, status: 404, success: false, error: "TERMINAL_NOT_FOUND" },
    { code: "TERMINAL_NOT_FOUND", message: "" },
  ],
  [
    { name: "Conflict", code: "E409", error: "SESSION_CLOSED", data: {} },
    { code: "SESSION_CLOSED", message: "" },
  ],
  [
    { code: "PIN_REQUIRED", error: "Unauthorized" },
    { code: "PIN_REQUIRED", message: "" },
  ],
  ["x".repeat(400), { code: "", message: "x".repeat(300) }],
  [null, { code: "", message: "" }],
])("the code and message of the refusal %j are %j", (body, expected) => {
  expect(beErrorOf(body)).toEqual(expected);
});

test.each([
  [{ replayed: true }, true],
  [{ data: { replayed: true } }, true],
  [{ replayed: "true" }, false],
  [{ error: "PAYMENT_ALREADY_RECORDED" }, true],
  [{ message: "Sale was already-synced" }, true],
  [{ message: "Order already paid" }, false],
  ["duplicate", false],
])("%j says that the request had been carried out before: %p", (body, expected) => {
  expect(isReplaySuccess(body)).toBe(expected);
});
