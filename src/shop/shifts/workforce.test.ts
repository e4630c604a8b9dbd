/*
 * Checks clocking in and out, closing a business day and removing PINs against a demo backend.
 * Before each test a device is connected to a new backend and a user is signed in, and the
 * functions under test then send their requests there. The backend answers from its own state,
 * such as open shifts and drawers, unless a test prepares the next answer of a route. Tests
 * compare the returned result and, where it matters, the bodies in backend.requests.
 */
import type { DemoBackend } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { getTerminal, setTerminal } from "../../session/binding";
import { setServerEnv } from "../../session/server";
import { cashCloseBe, cashOpenBe } from "./cashRegister";
import { clockInBe, clockOutBe, eodCloseBe, eodPreviewBe } from "./workforce";
import { stripPin } from "./workforceRequest";

/**
 * Routes whose next answer a test replaces, written as the method, a space and the path.
 */
const CLOCK_IN = "POST api/merchant/workforce/shifts/clock-in";
const PREVIEW = "GET api/merchant/end-of-day";

let backend: DemoBackend;

beforeEach(async () => {
  backend = await connectDevice();
  signIn(backend);
});
afterEach(() => backend.close());

// The first clock-out finds no open shift. Its conflict counts as done, so the result is ok with
// shiftId 0 and replayed true. The second clock-in meets the shift that the first one opened and
// ends the same way.
test("a clock-in or clock-out that is sent twice counts once", async () => {
  const before = { ok: true, data: { shiftId: 0, replayed: true } };
  const now = { ok: true, data: { shiftId: 301, replayed: false } };
  expect(await clockOutBe()).toEqual(before);
  expect(await clockInBe()).toEqual(now);
  expect(await clockInBe()).toEqual(before);
  expect(await clockOutBe()).toEqual(now);
  expect(backend.merchant.cashRegister.shifts).toMatchObject([{ userId: "2", terminalId: "11" }]);

  // Only clockOutBe takes NO_OPEN_SHIFT as done. For a clock-in the same 409 has to stay a
  // failure.
  backend.answerNext(CLOCK_IN, { status: 409, body: { error: "NO_OPEN_SHIFT" } });
  expect(await clockInBe()).toMatchObject({ reason: "rejected", code: "NO_OPEN_SHIFT" });
});

// The last column lists the bodies in the order they are sent. A refused terminal id brings a
// second request without it, while another 404 such as BRANCH_NOT_FOUND brings none. "0" and
// "T-11" give no usable id, so the only request goes out without one.
test.each([
  ["99", undefined, [{ terminalId: 99 }, {}]],
  ["11", { status: 400, body: { error: "INVALID_TERMINAL" } }, [{ terminalId: 11 }, {}]],
  ["11", { status: 404, body: { error: "BRANCH_NOT_FOUND" } }, [{ terminalId: 11 }]],
  ["0", undefined, [{}]],
  ["T-11", undefined, [{}]],
])(
  "with terminal id %p and the answer %j, a clock-in sends %j",
  async (terminalIdBe, answer, expected) => {
    setTerminal({ ...getTerminal(), terminalIdBe });
    if (answer) backend.answerNext(CLOCK_IN, answer);
    await clockInBe();
    expect(backend.requests.map(({ body }) => body)).toEqual(expected);
  },
);

const offline = { reason: "offline", message: "Offline — change kept on this device." };

// "$&" has a special meaning in a JavaScript replacement text, so the first row shows that a
// backend's message comes through unchanged. A 503 with a JSON body keeps its status and code, but
// one with an empty body ends like a dropped connection.
test.each([
  [
    { status: 422, body: { message: "Harga $& naik" } },
    {
      reason: "rejected",
      code: "HTTP_422",
      message: "Server rejected: Harga $& naik.",
      status: 422,
    },
  ],
  [
    { status: 422, body: {} },
    { reason: "rejected", code: "HTTP_422", message: "Server rejected: HTTP 422.", status: 422 },
  ],
  [
    { status: 503, body: {} },
    { ...offline, reason: "error", code: "HTTP_503", status: 503 },
  ],
  [
    { status: 429, body: { error: "SLOW_DOWN", message: "Wait" } },
    { reason: "error", code: "SLOW_DOWN", message: "Wait", status: 429 },
  ],
  [{ status: 503, body: "" }, offline],
  [{ drop: "before" } as const, offline],
])("a clock-in answered with %j fails with the matching reason", async (answer, expected) => {
  backend.answerNext(CLOCK_IN, answer);
  expect(await clockInBe()).toEqual({ ok: false, ...expected });
});

test("sends nothing on a device without a server", async () => {
  setServerEnv("prod");
  const results = [await clockInBe(), await eodPreviewBe(), await eodCloseBe()];
  expect(results).toEqual(results.map(() => ({ ok: false, ...offline })));
  expect(backend.requests).toEqual([]);
});

// The open drawer blocks the day: the preview names session 501, and closing fails with 409. Once
// 501 is counted, both go through. The spaces around the first date show that it is trimmed.
test("a business day can be closed once every drawer is counted", async () => {
  await cashOpenBe(100_000);
  const businessDate = "2026-01-31";
  const blockers = ["Sesi kas 501 belum ditutup."];
  const preview = { businessDate, blockers, canClose: false };
  expect(await eodPreviewBe(" 2026-01-31 ")).toEqual({ ok: true, data: preview });
  expect(await eodCloseBe(businessDate)).toMatchObject({ code: "EOD_BLOCKED", status: 409 });

  await cashCloseBe("501", 100_000);
  expect(await eodPreviewBe()).toMatchObject({ data: { blockers: [], canClose: true } });
  expect(await eodCloseBe(businessDate)).toEqual({ ok: true, data: { businessDate } });
  expect(backend.requests.at(-1)?.body).toEqual({ date: businessDate });
  expect([...backend.merchant.cashRegister.endedDays]).toEqual(["B001 2026-01-31"]);
});

// canClose is taken from the top level, then from the snapshot, and only then from whether
// blockers is empty. So the first row gives false because "a" and "7" remain, while the third
// stays true despite its blocker.
test.each([
  [{ blockers: [" a ", 7, "", null] }, { blockers: ["a", "7"], canClose: false }],
  [
    { canClose: false, snapshot: { business_date: 5 } },
    { businessDate: "5", canClose: false },
  ],
  [
    { blockers: ["b"], snapshot: { canClose: true } },
    { blockers: ["b"], canClose: true },
  ],
  [null, {}],
])("reads the preview %j", async (data, expected) => {
  backend.answerNext(PREVIEW, { body: { data } });
  const nothing = { businessDate: "", blockers: [], canClose: true };
  expect(await eodPreviewBe()).toEqual({ ok: true, data: { ...nothing, ...expected } });
});

// The whole name is compared without regard to case, so "pinned" stays.
test("removes a PIN from a request without changing the original", () => {
  const body = { pin: "1", PIN: "2", pinned: true };
  expect(stripPin(body)).toEqual({ pinned: true });
  expect(body).toEqual({ pin: "1", PIN: "2", pinned: true });
});
