import type { DemoBackend } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { createTerminalExpense } from "./terminalExpenses";

let backend: DemoBackend;
beforeEach(async () => {
  backend = await connectDevice();
  signIn(backend);
});
afterEach(() => backend.close());

const expense = {
  clientExpenseId: "e1",
  kind: "PETTY_CASH",
  amount: -12500.6,
  note: "n".repeat(600),
  occurredAt: "2026-03-02T03:00:00.000Z",
  photoUrl: " ",
};

test("an expense that is sent twice is booked once", async () => {
  backend.answerNext("POST api/v1/terminals/{id}/expenses", { drop: "after" });
  expect(await createTerminalExpense("11", expense)).toMatchObject({ ok: false, fromDummy: true });
  const { photoUrl: _none, ...sent } = { ...expense, amount: -12501, note: "n".repeat(500) };
  expect(backend.requests[0]?.body).toEqual(sent);
  expect(await createTerminalExpense("11", expense)).toMatchObject({
    data: { id: "1", duplicate: true, photoUrl: "" },
  });
  expect(backend.merchant.floor.expenses).toMatchObject([{ id: 1, amount: -12501 }]);
});

test.each([
  [
    { data: { existing_id: 42, photo_url: " https://p.test/x.jpg " } },
    { ok: true, data: { id: "42", duplicate: true, photoUrl: "https://p.test/x.jpg" } },
  ],
  [{ error: "PERIOD_CLOSED" }, { ok: false, status: 409, errorCode: "PERIOD_CLOSED" }],
])("reads the answer 409 with %j to an expense", async (answer, expected) => {
  backend.answerNext("POST api/v1/terminals/{id}/expenses", { status: 409, body: answer });
  expect(await createTerminalExpense("11", expense)).toMatchObject(expected);
});
