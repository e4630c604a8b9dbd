/*
 * Binds a device to a terminal against a demo backend, through the same three steps that a user
 * takes: choose a branch, choose a terminal, type its PIN. Before each test the device has a fixed
 * ID, no binding and the role `full_access`, so a binding or a new role can only come from the
 * test itself. Unusual answers are scripted for a route before the call that requests it. The
 * tests then compare the returned step with what the device has stored and what the backend has
 * received.
 */
import type { DemoBackend, ScriptedAnswer } from "../../../demo/backend";
import { connectDevice, DEVICE_ID } from "../../../tests/unit/device";
import { getItem, setItem } from "../../base/store";
import { buildSettings } from "../../platform/buildSettings";
import { getBinding, getTerminal } from "../../session/binding";
import { getDeviceRole, setDeviceRole } from "../../session/device/deviceRole";
import { setServerEnv } from "../../session/server";
import { exitBranchAll } from "../../session/terminal";
import {
  bindChosenTerminal,
  type InstallChoice,
  listBranches,
  listTerminals,
} from "./installTerminal";

const BIND = "POST api/v1/terminals/{id}/bind";

/**
 * Must match the demo backend's data: this is the second terminal in the list of branch B001, and
 * its PIN is 246811.
 */
const choice: InstallChoice = {
  branch: { id: "B001", name: "Kopi Lembayung Kemang" },
  terminal: {
    terminalId: "12",
    terminalCode: "KMGDPR1",
    name: "Dapur",
    tag: "dapur",
    pinSet: true,
  },
};
/**
 * Copies `choice` instead of changing it, because all tests share that object.
 */
const withTerminal = (change: Partial<InstallChoice["terminal"]>): InstallChoice => ({
  ...choice,
  terminal: { ...choice.terminal, ...change },
});

let backend: DemoBackend;
beforeEach(async () => {
  await setItem("tamboru.device.id", DEVICE_ID);
  backend = await connectDevice();
  // Without this address the contract may count as not configured, and `listBranches` would stop
  // at `inst_no_contract`, as the last test shows.
  buildSettings.terminalApiBaseUrl = backend.url;
  exitBranchAll();
  setDeviceRole("full_access");
});
afterEach(() => backend.close());

/**
 * Matches the end of the path because the terminal's ID is filled in before it.
 */
const bindRequests = () => backend.requests.filter(({ path }) => path.endsWith("/bind"));

test("a branch, a terminal and its PIN bind the device to that terminal", async () => {
  const branches = await listBranches();
  // The list must have exactly two branches, but only the ID of the second one is compared.
  expect(branches).toMatchObject({ at: "branch", branches: [choice.branch, { id: "B004" }] });
  const terminals = await listTerminals(choice.branch);
  expect(terminals).toMatchObject({ at: "terminal", branch: choice.branch });
  // The check of `at` narrows the type. With any other step the expression is `false`, which fails
  // the match.
  expect(terminals.at === "terminal" && terminals.terminals[1]).toMatchObject(choice.terminal);

  await setItem("tamboru.printer.stations", "[]");
  // This PIN is long enough to pass the local check, so it's the backend that refuses it. The step
  // keeps the choice, and the user can type again.
  expect(await bindChosenTerminal(choice, "000000")).toMatchObject({
    at: "pin",
    error: "inst_bind_fail",
  });
  expect(getBinding()).toBeNull();

  const bound = {
    branchId: "B001",
    branchName: "Kopi Lembayung Kemang",
    terminalId: "12",
    terminalCode: "KMGDPR1",
    tag: "dapur",
    deviceId: DEVICE_ID,
  };
  expect(await bindChosenTerminal(choice, "246811")).toMatchObject({
    at: "done",
    binding: bound,
    tookOver: false,
  });
  expect(getBinding()).toMatchObject({ ...bound, merchantName: bound.branchName });
  expect(getTerminal()).toMatchObject({ terminalCode: "KMGDPR1", terminalIdBe: "12" });
  expect(getDeviceRole()).toBe("dapur");
  // The binding doesn't wait for this deletion, but a read that starts afterwards must already
  // find nothing.
  expect(await getItem("tamboru.printer.stations")).toBeNull();
});

// Each case must fail before `bindTerminal` is called. A terminal bound in the backend by a device
// that can't use it would be blocked for others.
test("a terminal that the device couldn't store isn't bound in the backend", async () => {
  const { branch } = choice;
  const failed = { at: "pin", error: "inst_bind_fail" };
  expect(await bindChosenTerminal(withTerminal({ tag: "" }), "246811")).toMatchObject(failed);
  // A single space is a truthy string, so this only fails because each text is trimmed before it's
  // checked.
  expect(await bindChosenTerminal(withTerminal({ terminalCode: " " }), "246811")).toMatchObject(
    failed,
  );
  const nameless = { ...choice, branch: { ...branch, name: "" } };
  expect(await bindChosenTerminal(nameless, "246811")).toMatchObject(failed);
  expect(await bindChosenTerminal(choice, "246")).toMatchObject({ error: "inst_term_pin_short" });
  expect(bindRequests()).toEqual([]);
});

test("the same terminal keeps its kind if the backend no longer sends one", async () => {
  await bindChosenTerminal(choice, "246811");
  // Changes the role away from `dapur`, so that the last check proves that the second binding has
  // set it again.
  setDeviceRole("kasir");
  const answer = { body: { data: { bound: true, kickedUserId: "2" } } };
  backend.answerNext(BIND, answer);
  // With an empty tag, the kind comes from the existing binding, because its terminal ID is 12
  // too. On an unbound device the same choice fails, as in the test above. The user ID 2 in the
  // answer makes `tookOver` true.
  expect(await bindChosenTerminal(withTerminal({ tag: "" }), "246811")).toMatchObject({
    binding: { tag: "dapur" },
    tookOver: true,
  });
  expect(getDeviceRole()).toBe("dapur");
});

test("the setup doesn't wait until the older server has answered", async () => {
  // The step can only be returned in time if the notification isn't awaited.
  const answer = { delayMs: 60_000 };
  backend.answerNext("POST qel_apiv9/terminal/verification-notify", answer);
  expect(await bindChosenTerminal(choice, "246811")).toMatchObject({ at: "done" });
});

const TERMINALS = "GET api/v1/branches/{id}/terminals";

// A list that is `null` counts as a failed request, not as an empty list. Only a real empty array
// leads to `inst_term_empty`.
test.each<[ScriptedAnswer, string]>([
  [{ drop: "before" }, "inst_term_fail"],
  [{ body: { data: { terminals: null } } }, "inst_term_fail"],
  [{ body: { data: { terminals: [] } } }, "inst_term_empty"],
])("the error shown when the terminals are answered with %j", async (answer, error) => {
  backend.answerNext(TERMINALS, answer);
  expect(await listTerminals(choice.branch)).toEqual({ at: "start", error });
});

test("a terminal of the kind KASIR can be bound, even if the answer is empty", async () => {
  const terminals = [{ ...choice.terminal, tag: "KASIR" }];
  backend.answerNext(TERMINALS, { body: { data: { terminals } } });
  const step = await listTerminals(choice.branch);
  // Any step other than `terminal` gives an empty list, so the next line ends the test with a
  // clear message.
  const [terminal] = step.at === "terminal" ? step.terminals : [];
  if (!terminal) throw new Error("There is no terminal to choose.");
  // The answer has no `bound` field. A successful answer without it still counts as bound, and the
  // tag KASIR is stored in lower case.
  backend.answerNext(BIND, { body: { success: true, data: {} } });
  expect(await bindChosenTerminal({ ...choice, terminal }, "246811")).toMatchObject({
    at: "done",
    binding: { tag: "kasir" },
  });
});

test("without branches, an error is shown", async () => {
  // `listBranches` only looks at the length of the list, so an empty one gives the same error as a
  // failed request.
  backend.answerNext("GET api/v1/branches", { body: { data: [] } });
  expect(await listBranches()).toEqual({ at: "start", error: "inst_branch_fail" });
  buildSettings.terminalApiBaseUrl = "";
  setServerEnv("prod");
  expect(await listBranches()).toEqual({ at: "start", error: "inst_no_contract" });
});
