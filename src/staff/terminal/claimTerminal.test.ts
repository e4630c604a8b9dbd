import type { DemoBackend, ScriptedAnswer } from "../../../demo/backend";
import { bindDevice, connectDevice } from "../../../tests/unit/device";
import { getTerminal } from "../../session/binding";
import { setServerEnv } from "../../session/server";
import { exitBranchAll } from "../../session/terminal";
import { claimTerminal } from "./claimTerminal";

const VALIDATE = "POST main/validate-terminal";
const UNBOUND = { terminalCode: "", branchId: "", branchName: "" };

let backend: DemoBackend;
beforeEach(async () => {
  backend = await connectDevice();
  exitBranchAll();
});
afterEach(() => backend.close());

test("a known code gives the device its branch, and a second code is refused", async () => {
  expect(await claimTerminal(" kmgksr1 ")).toBeNull();
  expect(getTerminal()).toEqual({
    terminalCode: "KMGKSR1",
    branchId: "B001",
    branchName: "Kopi Lembayung Kemang",
  });
  expect(await claimTerminal("KMGDPR1")).toBe("inst_rebind_btn");
  expect(backend.requests.filter(({ path }) => path === "main/validate-terminal")).toHaveLength(1);
});

test.each([
  ["K01", "inst_code_short"],
  ["KMGKSR123", "inst_code_format"],
  ["KMG-01", "inst_code_format"],
])("the code %s is not sent", async (code, error) => {
  expect(await claimTerminal(code)).toBe(error);
  expect(backend.requests).toEqual([]);
});

test.each<ScriptedAnswer>([
  { drop: "before" },
  { body: { data: { valid: false, branchId: "B001" } } },
  { body: { data: { valid: true } } },
])("nothing is stored if the server answers %j", async (answer) => {
  backend.answerNext(VALIDATE, answer);
  expect(await claimTerminal("KMGKSR1")).toBe("inst_claim_invalid");
  expect(getTerminal()).toEqual(UNBOUND);
});

test("without a server no code is valid", async () => {
  setServerEnv("prod");
  expect(await claimTerminal("KMGKSR1")).toBe("inst_claim_invalid");
});

test("a device that is bound while the server checks a code keeps its terminal", async () => {
  const answer = backend.holdNext(VALIDATE);
  const claiming = claimTerminal("FRECTR1");
  await answer.arrived;
  bindDevice(backend);
  answer.send();
  expect(await claiming).toBe("inst_rebind_btn");
  expect(getTerminal()).toMatchObject({ terminalCode: "KMGKSR1" });
});
