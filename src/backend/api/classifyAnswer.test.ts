import { classifyAnswer } from "./classifyAnswer";

const answer = { ok: true, status: 200, data: { data: { id: 7 } }, fromDummy: false };
const refusalBody = { success: false, error: { code: "PIN_INVALID", message: "Salah" } };

test.each([
  [answer, { is: "taken", data: { id: 7 } }],
  [
    { ...answer, data: refusalBody },
    { is: "refused", status: 400, code: "PIN_INVALID", message: "Salah" },
  ],
  [
    { ...answer, ok: false, status: 409, data: refusalBody },
    { is: "refused", status: 409 },
  ],
  [
    { ...answer, ok: false, status: 401, data: refusalBody },
    { is: "refused", code: "PIN_INVALID" },
  ],
  [
    { ...answer, ok: false, status: 401, data: {} },
    { is: "silent", status: 401 },
  ],
  [
    { ...answer, ok: false, status: 429, data: refusalBody },
    { is: "silent", status: 429 },
  ],
  [
    { ...answer, ok: false, status: 503, data: refusalBody },
    { is: "silent", status: 503 },
  ],
  // The answer of a proxy.
  [
    { ...answer, ok: false, status: 403, data: null },
    { is: "silent", status: 403 },
  ],
  [
    { ...answer, fromDummy: true },
    { is: "silent", status: 0 },
  ],
  [
    { ...answer, ok: false, status: 0, data: null },
    { is: "silent", status: 0 },
  ],
])("the answer %j is sorted as %j", (given, meaning) =>
  expect(classifyAnswer(given)).toMatchObject(meaning),
);
