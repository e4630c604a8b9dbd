import type { DemoBackend, ScriptedAnswer } from "../../../demo/backend";
import { connectDevice, DEVICE_ID } from "../../../tests/unit/device";
import { waitUntil } from "../../../tests/unit/stoppedTime";
import { setItem } from "../../base/store";
import { unitStore } from "../../platform/keyValue.unit";
import { getBinding } from "../../session/binding";
import { getDeviceRole, setDeviceRole } from "../../session/device/deviceRole";
import { setServerEnv } from "../../session/server";
import { exitBranchAll } from "../../session/terminal";
import {
  type BindingStep,
  bindToTerminal,
  normalizePickedTerminal,
  takeTerminalOver,
} from "./bindToTerminal";

const VALIDATE = "POST api/v1/terminals/{id}/validate-pin";
const BIND = "POST api/v1/terminals/{id}/bind";
const CLAIM = "POST api/v1/terminals/{id}/claim";

const kitchen = {
  branchId: "B001",
  branchName: "Kopi Lembayung Kemang",
  terminalId: "12",
  terminalCode: "KMGDPR1",
  terminalName: "Dapur",
  tag: "dapur",
};

let backend: DemoBackend;
beforeEach(async () => {
  await setItem("tamboru.device.id", DEVICE_ID);
  backend = await connectDevice();
  exitBranchAll();
  setDeviceRole("full_access");
});
afterEach(() => backend.close());

async function bind(pin: string, pick = kitchen): Promise<BindingStep[]> {
  const steps: BindingStep[] = [];
  await bindToTerminal(pick, pin, (step) => steps.push(step));
  return steps;
}

async function claim(message: string): Promise<BindingStep | undefined> {
  const steps: BindingStep[] = [];
  await takeTerminalOver(kitchen, "246811", message, (step) => steps.push(step));
  return steps.at(-1);
}

test("the right PIN binds the device to the terminal, and a wrong one changes nothing", async () => {
  expect(await bind("000000")).toEqual([{ at: "pin" }, { at: "pin", error: "bind_failed" }]);
  expect(getBinding()).toBeNull();
  expect(await bind("246811")).toEqual([{ at: "pin" }, { at: "done", kickedUserId: "" }]);
  expect(getBinding()).toMatchObject({
    terminalId: "12",
    terminalCode: "KMGDPR1",
    merchantName: "Kopi Lembayung Kemang",
    tag: "dapur",
    deviceId: DEVICE_ID,
  });
  expect(getDeviceRole()).toBe("dapur");
});

test.each<ScriptedAnswer>([
  { body: { success: false, error: "PIN_INVALID" } },
  { status: 401, body: { error: "PIN_INVALID" } },
])("a wrong PIN that is answered with %j is shown as wrong and not sent again", async (answer) => {
  const failed = [{ at: "pin" }, { at: "pin", error: "bind_failed" }];
  backend.answerNext(VALIDATE, answer);
  expect(await bind("000000")).toEqual(failed);
  expect(backend.requests).toHaveLength(1);
  backend.answerNext(VALIDATE, { drop: "before" });
  backend.answerNext(BIND, answer);
  expect((await bind("000000")).at(-1)).toEqual(failed.at(-1));
});

test("a 401 without a reason means that the terminal's PIN is wrong", async () => {
  backend.answerNext(VALIDATE, { drop: "before" });
  backend.answerNext(BIND, { status: 401, body: {} });
  expect((await bind("000000")).at(-1)).toEqual({ at: "pin", error: "bind_failed" });
});

test("a store that can't be read for a moment has an error of its own, and the next attempt works", async () => {
  unitStore.refuses = true;
  const error = "shift_db_error";
  expect((await bind("246811")).at(-1)).toEqual({ at: "pin", error });
  expect(await claim("Siti")).toEqual({ at: "takeover", message: "Siti", error });
  unitStore.refuses = false;
  expect((await bind("246811")).at(-1)).toMatchObject({ at: "done" });
});

test("a terminal of another device is taken over once the user agrees", async () => {
  backend.answerNext(VALIDATE, { status: 409, body: { error: "TERMINAL_BOUND" } });
  backend.answerNext(BIND, { status: 409, body: { message: "Dipakai Siti" } });
  expect(await bind("246811")).toEqual([
    { at: "pin" },
    { at: "pin", error: "need_be" },
    { at: "takeover", message: "Dipakai Siti" },
  ]);
  backend.answerNext(CLAIM, { status: 409, body: {} });
  expect(await claim("Dipakai Siti")).toEqual({
    at: "takeover",
    message: "Dipakai Siti",
    error: "sup_offline",
  });
  expect(getBinding()).toBeNull();
  const body = { data: { kickedUserId: "u5", terminal: { tag: "KASIR" } } };
  backend.answerNext(CLAIM, { status: 200, body });
  expect(await claim("Dipakai Siti")).toEqual({ at: "done", kickedUserId: "u5" });
  expect(backend.requests.at(-1)?.body).toEqual({ pin: "246811", deviceId: DEVICE_ID });
  expect(getBinding()?.tag).toBe("kasir");
  expect(getDeviceRole()).toBe("kasir");
});

test.each<[ScriptedAnswer, BindingStep]>([
  [
    { status: 409, body: { message: "Dipakai Budi" } },
    { at: "takeover", message: "Dipakai Budi" },
  ],
  [
    { status: 401, body: { error: "PIN_REQUIRED" } },
    { at: "pin", error: "bind_failed" },
  ],
  [
    { status: 401, body: {} },
    { at: "pin", error: "bind_failed" },
  ],
  [
    { status: 423, body: {} },
    { at: "pin", error: "bind_failed" },
  ],
  [{ body: { data: { bound: false } } }, { at: "takeover", message: "x", error: "bind_failed" }],
  [{ drop: "before" }, { at: "takeover", message: "x", error: "sup_offline" }],
])("the next step after a takeover is answered with %j", async (answer, step) => {
  backend.answerNext(CLAIM, answer);
  expect(await claim("x")).toEqual(step);
  expect(getBinding()).toBeNull();
});

test("a terminal that the device couldn't store isn't bound in the backend", async () => {
  const failed = [{ at: "pin", error: "bind_failed" }];
  expect(await bind("246811", normalizePickedTerminal({ ...kitchen, terminalCode: " " }))).toEqual(
    failed,
  );
  expect(await bind("246", kitchen)).toEqual([{ at: "pin", error: "terminal_pin_hint" }]);
  expect(backend.requests).toEqual([]);
});

test("a device can't be bound to a terminal of an unknown kind, but to one without a kind", async () => {
  const failed = { at: "pin", error: "bind_failed" };
  expect((await bind("246811", { ...kitchen, tag: "printer" })).at(-1)).toEqual(failed);
  expect(backend.requests).toEqual([]);
  // The device can't be used for this kind, so it must release the terminal again.
  backend.answerNext(BIND, { body: { data: { bound: true, tag: "printer" } } });
  expect((await bind("246811", { ...kitchen, tag: "" })).at(-1)).toEqual(failed);
  await waitUntil(() => backend.requests.at(-1)?.path === "api/v1/terminals/12/release");

  for (const tag of ["", "DISPLAY"]) {
    expect((await bind("246811", { ...kitchen, tag })).at(-1)).toMatchObject({ at: "done" });
    expect(getBinding()?.tag).toBe("dapur");
  }
  backend.answerNext(BIND, { body: { data: { bound: true } } });
  expect((await bind("246811", { ...kitchen, tag: "" })).at(-1)).toMatchObject({ at: "done" });
});

test.each<ScriptedAnswer>([
  { status: 400, body: { error: "VALIDATION_ERROR" } },
  { status: 403, body: { message: "Forbidden" } },
  { status: 422, body: {} },
])("the device is bound although the backend refuses to check the PIN with %j", async (answer) => {
  backend.answerNext(VALIDATE, answer);
  expect((await bind("246811")).at(-1)).toMatchObject({ at: "done" });
});

test("without a server, the user sees that one is needed", async () => {
  setServerEnv("prod");
  expect((await bind("246811")).at(-1)).toEqual({ at: "pin", error: "need_be" });
});
