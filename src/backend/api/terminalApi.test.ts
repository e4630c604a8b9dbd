/*
 * Runs the branch and terminal requests against a demo backend and checks the results made from
 * its answers. Every test starts with a newly connected device and backend. A test usually scripts
 * the next answer for a route, calls a request function and compares what comes back. The failures
 * must keep a refusal, a missing answer and a device without a backend apart, and built-in
 * terminals may stand in for the demo branch only.
 */
import type { DemoBackend, ScriptedAnswer } from "../../../demo/backend";
import type { RouteOrAll } from "../../../demo/faults";
import { connectDevice } from "../../../tests/unit/device";
import { stopTime, waitUntil } from "../../../tests/unit/stoppedTime";
import { setServerEnv } from "../../session/server";
import { exitBranchAll } from "../../session/terminal";
import { createPin } from "../../staff/pins/createPin";
import { claimTerminal } from "../../staff/terminal/claimTerminal";
import { fetchBranchTerminals, fetchMyBranches } from "./terminalApi";
import { bindTerminal, issueTerminalQr } from "./terminalBinding";

let backend: DemoBackend;
beforeEach(async () => {
  backend = await connectDevice();
});
afterEach(() => backend.close());

// The reason is `offline` in every row, so callers have to tell the cases apart by `is` and
// `status`. In the first row, the code comes from the nested `data.error` ("HELD") and not from
// the outer "TERMINAL_BOUND", while the message is the outer one. A 500 without a readable reason
// counts as no answer, not as a refusal.
test.each<[string, ScriptedAnswer, object]>([
  [
    "a refusal",
    { status: 409, body: { error: "TERMINAL_BOUND", message: "Dipakai", data: { error: "HELD" } } },
    { is: "refused", status: 409, fromDummy: false, errorCode: "HELD", serverMessage: "Dipakai" },
  ],
  [
    "a refusal without a reason",
    { status: 500, body: "null" },
    { is: "silent", status: 500, fromDummy: false, errorCode: "", serverMessage: "" },
  ],
  [
    "a lost connection",
    { drop: "after" },
    {
      is: "silent",
      status: 404,
      fromDummy: true,
      errorCode: "",
      serverMessage: "Endpoint belum punya dummy JSON.",
    },
  ],
])("%s is returned as a failure", async (_what, answer, expected) => {
  // `bindTerminal` builds its failures with `failureWithReason`, so code and message are present
  // even when empty, and a built-in example's message is passed on too.
  backend.answerNext("POST api/v1/terminals/{id}/bind", answer);
  expect(await bindTerminal("11", "246810", "d1")).toEqual({
    ok: false,
    reason: "offline",
    ...expected,
  });
});

/**
 * Matches partially, because `bindTerminal` adds an error code and a message to its failures and
 * `fetchMyBranches` doesn't.
 */
const offline = expect.objectContaining({ ok: false, reason: "offline" });

// The functions report the same timeout in different forms: a failure result, a text key or plain
// `false`.
test.each<[string, RouteOrAll, () => Promise<unknown>, unknown]>([
  ["the list of branches", "GET api/v1/branches", fetchMyBranches, offline],
  [
    "a terminal's PIN",
    "POST api/v1/terminals/{id}/bind",
    () => bindTerminal("11", "246810", "d1"),
    offline,
  ],
  [
    "a terminal code",
    "POST main/validate-terminal",
    () => claimTerminal("KMGKSR1"),
    "inst_claim_invalid",
  ],
  ["a first PIN", "POST pos/create-pin", () => createPin("2", "7195"), false],
])("a request with %s is given up if the backend never answers", async (_, route, ask, outcome) => {
  exitBranchAll();
  // The clock has to stop before the request starts, so that the request's timeout runs on the
  // fake timers that are advanced below.
  stopTime();
  backend.answerNext(route, { delayMs: Number.POSITIVE_INFINITY });
  const answer = ask();
  // Time moves on only once the backend has received the request. What is given up is then a
  // request under way, not one that was never sent.
  await waitUntil(() => backend.requests.length > 0);
  // The backend never answers, so only a timeout within these 15 seconds can settle the promise.
  jest.advanceTimersByTime(15_000);
  expect(await answer).toEqual(outcome);
  jest.useRealTimers();
});

test("without a backend, the result says that one is needed", async () => {
  // `noAnswerFailure` gives `need_be` only in the mode "local", which this setting brings about.
  setServerEnv("prod");
  const nothing = { ok: false, is: "silent", reason: "need_be", status: 0, fromDummy: false };
  expect(await fetchMyBranches()).toEqual(nothing);
  expect(await bindTerminal("11", "246810", "d1")).toEqual({
    ...nothing,
    errorCode: "",
    serverMessage: "",
  });
});

// URL parsing resolves the path segments "." and "..", even when their dots are percent-encoded,
// so such an id would lead the request to another route.
test.each([".", ".."])("nothing is sent for the terminal id %p", async (id) => {
  expect(await bindTerminal(id, "246810", "d1")).toMatchObject({ ok: false, status: 0 });
  expect(backend.requests).toEqual([]);
});

test.each([
  ["the list of branches", "GET api/v1/branches", fetchMyBranches],
  [
    "binding a terminal",
    "POST api/v1/terminals/{id}/bind",
    () => bindTerminal("11", "246810", "d1"),
  ],
] as const)("%s: a refusal with a success status counts as a refusal", async (_, route, ask) => {
  // The body holds a readable branch list, so it is `success: false` alone that makes this a
  // refusal. The result then has the status 400 instead of the one that was received.
  backend.answerNext(route, { body: { success: false, data: { branches: [{ id: "7" }] } } });
  expect(await ask()).toMatchObject({ ok: false, is: "refused", status: 400 });
});

// The reader returns undefined without a `qrToken`, which turns an accepted answer into a failure.
// The failure keeps the status 201.
test("an answer without the needed data is a failure, whatever its status", async () => {
  backend.answerNext("POST api/v1/terminals/{id}/qr-issue", { status: 201, body: { data: {} } });
  expect(await issueTerminalQr("11")).toMatchObject({ ok: false, status: 201, fromDummy: false });
});

// The list may be wrapped in `data` or be the whole body, and both pairs of field names are
// understood. The number 7 becomes the text "7", and the entry without an id is dropped.
test.each([
  [{ data: [{ branchId: 7, branchName: "Tujuh" }, { name: "Tanpa id" }] }],
  [[{ id: 7, name: "Tujuh" }]],
])("reads the branches of %j", async (body) => {
  backend.answerNext("GET api/v1/branches", { body });
  expect(await fetchMyBranches()).toEqual({
    ok: true,
    data: { branches: [{ id: "7", name: "Tujuh" }] },
    fromDummy: false,
  });
});

// Unlike a branch, a terminal without an id is kept, with an empty `terminalId`. " Kasir " is read
// as "kasir", while the unknown word "DISPLAY" gives an empty tag.
test("reads a branch's terminals", async () => {
  const terminals = [{ id: 5, code: "K5", tag: " Kasir ", pairedView: 6 }, { tag: "DISPLAY" }];
  backend.answerNext("GET api/v1/branches/{id}/terminals", { body: { data: { terminals } } });
  expect(await fetchBranchTerminals("B002")).toMatchObject({
    data: {
      branchId: "B002",
      terminals: [
        { terminalId: "5", terminalCode: "K5", tag: "kasir", pinSet: false, pairedViewId: "6" },
        { terminalId: "", tag: "" },
      ],
    },
  });
});

test("only the demo branch has built-in terminals", async () => {
  const refuse = () => {
    const answer = { status: 403, body: { error: "FORBIDDEN" } };
    backend.answerNext("GET api/v1/branches/{id}/terminals", answer);
  };
  refuse();
  expect(await fetchBranchTerminals("B002")).toEqual({
    ok: false,
    is: "refused",
    reason: "offline",
    status: 403,
    fromDummy: false,
  });
  // The same refusal is scripted for both fetches, so only the branch id can explain the different
  // results.
  refuse();
  // The id is trimmed for the comparison with the demo branch only; the result returns it as it
  // was passed, spaces included.
  const answer = await fetchBranchTerminals(" B001 ");
  if (!answer.ok) throw new Error("The demo branch has no terminals.");
  expect(answer.fromDummy).toBe(true);
  expect(answer.data.branchId).toBe(" B001 ");
  expect(answer.data.terminals).toHaveLength(5);
  expect(answer.data.terminals[0]).toEqual({
    terminalId: "T01",
    terminalCode: "K01",
    name: "Kasir 1",
    tag: "kasir",
    pinSet: true,
    pairedViewId: "T03",
    verified: true,
  });
});
