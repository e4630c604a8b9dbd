/*
 * Checks the pure functions that build queue entries, decide whether a failure is sent again and
 * translate petty cash directions.
 */
import {
  cashApprovePayload,
  cashClosePayload,
  cashMovePayload,
  cashOpenPayload,
  mapArusToMoveType,
  shouldQueueW1,
} from "./workforceOperations";

/**
 * One character over the limit of 500, so LONG.slice(1) has just the length that is kept.
 */
const LONG = "x".repeat(501);

test.each([
  [cashOpenPayload(99_999.5, " pagi "), { op: "be-cash-open", openingCash: 100_000, note: "pagi" }],
  [cashOpenPayload(Number.NaN, " "), { op: "be-cash-open", openingCash: 0 }],
  [cashClosePayload(-0.4), { op: "be-cash-close", actualCash: 0 }],
  [
    cashMovePayload("PAID_OUT", 45_000, "Es batu", "5"),
    {
      op: "be-cash-move",
      type: "PAID_OUT",
      amount: 45_000,
      reason: "Es batu",
      serverSessionId: "5",
    },
  ],
  [
    cashMovePayload("CASH_DROP", -1, LONG, null),
    { op: "be-cash-move", type: "CASH_DROP", amount: 0, reason: LONG.slice(1) },
  ],
  [cashApprovePayload(" 5 ", ""), { op: "be-cash-approve", serverSessionId: "5", note: "" }],
])("creates the queue entry %j", (payload, expected) => {
  // Strict equality also fails on a field that is present but undefined, so an empty note or a
  // null session must leave no field behind.
  expect(payload).toStrictEqual(expected);
});

// A missing status counts as 0, which means no answer came. An error with status 200 did get one,
// so it isn't repeated.
test.each([
  ["offline", undefined, true],
  ["error", undefined, true],
  ["error", 502, true],
  ["error", 429, true],
  ["error", 200, false],
  ["rejected", 409, false],
  ["blocked", undefined, false],
] as const)("a result %s with the status %p is sent again: %p", (reason, status, expected) => {
  expect(shouldQueueW1({ ok: false, reason, status, message: "" })).toBe(expected);
});

// "constructor" exists on every plain object, yet it must not pass for a direction.
test.each([
  [" Masuk ", "PAID_IN"],
  ["IN", "PAID_IN"],
  ["keluar", "PAID_OUT"],
  ["cash_drop", "CASH_DROP"],
  ["constructor", null],
  ["", null],
])("the petty cash direction %p becomes %p", (direction, expected) => {
  expect(mapArusToMoveType(direction)).toBe(expected);
});
