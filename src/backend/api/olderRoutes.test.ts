/*
 * Runs the older routes against a demo backend and checks both the results and the request bodies
 * that arrived there. Before each test a device is connected and its id stored, and afterwards the
 * backend is closed. Within a test the calls build on each other, because the backend remembers
 * changed PINs and scheduled deliveries, so their order matters.
 */
import type { DemoBackend } from "../../../demo/backend";
import { connectDevice, DEVICE_ID } from "../../../tests/unit/device";
import { setItem } from "../../base/store";
import { setServerEnv } from "../../session/server";
import {
  checkBranch,
  createPinOnServer,
  deliveryApi,
  fetchPosVersion,
  memberErpApi,
  notifyTerminalVerification,
  updatePinOnServer,
  validateTerminal,
} from "./olderRoutes";

let backend: DemoBackend;
beforeEach(async () => {
  backend = await connectDevice();
  await setItem("tamboru.device.id", DEVICE_ID);
});
afterEach(() => backend.close());

/**
 * Reads the newest request at the moment of the call, so it must follow directly after the
 * function whose body is checked.
 */
const lastBody = () => backend.requests.at(-1)?.body;

test("checks terminal codes and branches, and reports a terminal's status", async () => {
  const branch = { branchId: "B001", branchName: "Kopi Lembayung Kemang", fromDummy: false };
  expect(await validateTerminal("KMGKSR1")).toEqual({ valid: true, ...branch });
  expect(lastBody()).toEqual({ terminalCode: "KMGKSR1", deviceID: DEVICE_ID });
  // An unknown code is still an answer: the promise resolves, with `valid` false.
  expect(await validateTerminal("NOWHERE")).toMatchObject({ valid: false, branchId: "" });
  expect(await checkBranch("B001")).toEqual({ status: "active", ...branch });
  // "B999" comes from the argument here if the answer names no branch, as `checkBranch` falls back
  // to it.
  expect(await checkBranch("B999")).toMatchObject({ status: "", branchId: "B999" });
  expect(await notifyTerminalVerification("verified")).toEqual({ ok: true, fromDummy: false });
  // The caller passes only the status; the terminal code and branch come from the device's own
  // terminal.
  expect(lastBody()).toEqual({
    terminalCode: "KMGKSR1",
    branchId: "B001",
    deviceID: DEVICE_ID,
    status: "verified",
  });
  expect(await fetchPosVersion()).toEqual({ minVersion: 1, latestVersion: 1, fromDummy: false });
  expect(lastBody()).toEqual({ branchId: "B001", terminalId: "KMGKSR1", platform: "android" });
});

test("a PIN is changed only with the right old PIN", async () => {
  expect(await updatePinOnServer("2", "000000", "4826")).toEqual({ ok: false, fromDummy: false });
  expect(await updatePinOnServer("2", "222333", "4826")).toEqual({ ok: true, fromDummy: false });
  // Succeeds only if the change before it was stored, since 4826 is now the old PIN.
  expect(await updatePinOnServer("2", "4826", "7195")).toMatchObject({ ok: true });
  expect(await createPinOnServer("u-admin", "4826")).toMatchObject({ ok: true });
  expect(await createPinOnServer("2", "4826")).toMatchObject({ ok: false });
});

test("a delivery is updated, and a member's deposit is topped up", async () => {
  const order = { orderNo: "TO-1198", branchId: "B001" };
  expect(await deliveryApi("search-ongoing", order)).toMatchObject({
    data: { data: { items: [] } },
  });
  await deliveryApi("schedule-order", { ...order, schedule: "Segera" });
  // The same search found nothing before `schedule-order`, so the item comes from that call.
  expect(await deliveryApi("search-ongoing", order)).toMatchObject({
    ok: true,
    data: { data: { status: "SCHEDULED", items: [{ orderId: "TO-1198" }] } },
  });
  await memberErpApi("deposit", { memberId: "MC101", amount: 50000 });
  expect(await memberErpApi("balance-deposit", { memberId: "101" })).toMatchObject({
    data: { data: { saldo: 200000 } },
  });
});

test("without a server, most requests reject", async () => {
  setServerEnv("prod");
  await expect(validateTerminal("KMGKSR1")).rejects.toThrow();
  await expect(createPinOnServer("u-admin", "4826")).rejects.toThrow();
  // `memberErpApi` hands on the result of `apiFetchWithTimeout` as it is, so a missing server
  // shows as status 0 instead of a rejection.
  expect(await memberErpApi("sales", {})).toMatchObject({ ok: false, status: 0 });
  // None of the three calls may have reached the demo backend, though it is still running.
  expect(backend.requests).toEqual([]);
});
