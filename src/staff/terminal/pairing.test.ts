/*
 * Checks how a customer display learns with which till it is paired, and when a later answer may
 * change that. The tests edit the demo merchant's data directly, call `refreshPairing` and read
 * the pairing from the stored binding. A pairing must survive failed or built-in answers, and an
 * answer must not bring back a binding that has ended.
 */
import type { DemoBackend } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { getBinding } from "../../session/binding";
import { setServerEnv } from "../../session/server";
import { exitBranchAll } from "../../session/terminal";
import { bindToTerminal, takeTerminalOver } from "./bindToTerminal";
import { refreshPairing } from "./pairing";

const display = {
  branchId: "B001",
  branchName: "Kopi Lembayung Kemang",
  terminalId: "13",
  terminalCode: "KMGVIEW1",
  terminalName: "Layar Pelanggan",
  tag: "view_pelanggan",
};
const PIN = "246812";

let backend: DemoBackend;
beforeEach(async () => {
  backend = await connectDevice();
});
afterEach(() => backend.close());

/**
 * Changes the backend's data only. The device doesn't notice until it asks again; `undefined`
 * removes the pairing.
 */
function pairWith(kasirId: string | undefined): void {
  const terminals = backend.merchant.branches.flatMap((branch) => branch.terminals);
  const view = terminals.find(({ id }) => id === "13");
  if (view) view.pairedKasirId = kasirId;
}

const getPairedTillId = () => getBinding()?.pairedKasirId;

test("a display follows its paired till, and another one once the merchant changes that", async () => {
  await bindToTerminal(display, PIN, () => {});
  expect(getPairedTillId()).toBe("11");
  signIn(backend);
  pairWith("15");
  await refreshPairing();
  expect(getPairedTillId()).toBe("15");

  // The backend now says 11, but the connection drops, so the device must keep 15 rather than lose
  // its pairing.
  pairWith("11");
  backend.answerNext("GET api/v1/branches/{id}/terminals", { drop: "before" });
  await refreshPairing();
  expect(getPairedTillId()).toBe("15");
  // Without a server, the list only has built-in terminals, which aren't this merchant's.
  setServerEnv("prod");
  await refreshPairing();
  expect(getPairedTillId()).toBe("15");
  setServerEnv("custom");
  // Unlike a failed request, a successful answer without a pairing does remove the stored one.
  pairWith(undefined);
  await refreshPairing();
  expect(getBinding()).not.toHaveProperty("pairedKasirId");
});

test("a display that takes over the terminal of another device is paired too", async () => {
  exitBranchAll();
  await takeTerminalOver(display, PIN, "", () => {});
  expect(getPairedTillId()).toBe("11");
});

test("an answer that comes after the device has left its branch changes nothing", async () => {
  await bindToTerminal(display, PIN, () => {});
  pairWith("15");
  // Not awaited yet: the call has already read the binding and sent its request when the device
  // leaves. On the answer it reads the binding again, finds no terminal 13 and must save nothing.
  const refreshing = refreshPairing();
  exitBranchAll();
  await refreshing;
  expect(getBinding()).toBeNull();
});
