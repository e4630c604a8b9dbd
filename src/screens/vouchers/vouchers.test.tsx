import { act, fireEvent, render, screen, waitFor } from "@testing-library/react-native";
import { DeviceScreen } from "../../../tests/unit/DeviceScreen";
import { connectDevice } from "../../../tests/unit/device";
import { GuardedStacks } from "../../app/navigation/GuardedStacks";
import { keepOnlyItems, listOutbox, whenRestored } from "../../backend/outbox/outbox";
import { exec, initDb } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { pressSystemBack } from "../../platform/systemBack.unit";
import { setDeviceRole } from "../../session/device/deviceRole";
import { adoptTerminalBinding } from "../../session/terminal";
import { getOpenBill } from "../../shop/orders/openBill";
import { makeApprovalAndResetFailures } from "../../staff/access/approval";
import { savePinHash } from "../../staff/pins/pinRecords";
import { navigationRef, openRoute, startNewOrder } from "../navigation";

const pause = (ms = 400) => act(() => new Promise((resolve) => setTimeout(resolve, ms)));
/** Checking a PIN takes some time. */
const longTimeout = { timeout: 5000 };
const press = async (...names: (string | RegExp)[]) => {
  for (const name of names) {
    fireEvent.press(await screen.findByRole("button", { name }, longTimeout));
    await pause();
  }
};
const readOperations = () => listOutbox().map(({ payload }) => payload.kind);

beforeEach(async () => {
  setLang("en");
  setDeviceRole("kasir");
  adoptTerminalBinding({
    terminalId: "7",
    terminalCode: "T01",
    tag: "kasir",
    deviceId: "0123456789abcdef",
    branchId: "B001",
    branchName: "Kemang",
  });
  makeApprovalAndResetFailures();
  await Promise.all([initDb(), whenRestored()]);
  keepOnlyItems([]);
  await exec(`
    DELETE FROM tr_shiftlog; DELETE FROM ms_voucher; DELETE FROM ms_posuser; DELETE FROM ms_posuseraccess;
    INSERT INTO tr_shiftlog (id, branchId, status, clockIn) VALUES ('s', 'B001', 'open', '2026');
    INSERT INTO ms_posuser (id, role) VALUES ('ratna', 'owner');
    INSERT INTO ms_posuseraccess (userId, accessKey) VALUES ('Merchant Owner', '*');
    INSERT INTO ms_voucher (id, voucherCode, voucherName, amount, quota) VALUES
      ('1', 'TEMAN15', 'Ajak teman', 15000, 20), ('2', 'HEMAT10', 'Hemat', 10000, 1)`);
  await savePinHash("ratna", "909090");
  render(
    <DeviceScreen>
      <GuardedStacks loggedIn bound />
    </DeviceScreen>,
  );
  await pause();
  const soto = { id: "m1", name: "Soto", basePrice: 45_000, qty: 1 };
  act(() => openRoute("Cashier", { loadItems: [soto], table: "A1" }));
  await pause();
  act(() => openRoute("Voucher"));
  await pause();
});

const typePin = async (digits: string) => {
  for (const digit of digits) fireEvent.press(screen.getByRole("button", { name: digit }));
  await press("OK");
};
const lockAndBurn = async (code: string) => {
  await press(`Lock and Use, ${code}`, `Apply (Burn), ${code}`);
  await typePin("909090");
  await screen.findByRole("button", { name: `Voucher ${code} used - Cancel promo` }, longTimeout);
};

test("a used voucher is on the bill, however the screen is left", async () => {
  await lockAndBurn("TEMAN15");
  act(() => void pressSystemBack());
  await pause();
  expect(getOpenBill()?.voucher).toMatchObject({ code: "TEMAN15", amount: 15_000 });
  expect(readOperations()).toEqual(["voucher-lock", "voucher-burn"]);
});

test("a refused PIN stays in the field, where it can be corrected", async () => {
  await press("Lock and Use, TEMAN15", "Apply (Burn), TEMAN15");
  await typePin("909");
  await screen.findByText("Enter the 6-digit supervisor PIN.", {}, longTimeout);
  await typePin("091");
  await screen.findByText("Enter the 6-digit supervisor PIN.", {}, longTimeout);
  // The same wrong PIN isn't counted again.
  for (let tap = 0; tap < 5; tap += 1) await press("OK");
  // Nothing can be added to a complete PIN, so typing begins a new one.
  await typePin("909090");
  await press("Back to Cashier ›");
  expect(getOpenBill()?.voucher).toMatchObject({ code: "TEMAN15" });
});

test("a second voucher replaces the first one on the bill, and only giving it back leaves the bill without one", async () => {
  await lockAndBurn("TEMAN15");
  await lockAndBurn("HEMAT10");
  expect(readOperations().slice(-2)).toEqual(["voucher-burn", "voucher-unlock"]);
  const giveUp = "Voucher HEMAT10 used - Cancel promo";
  await press(giveUp, "Keep Voucher", giveUp);
  fireEvent.press(screen.getAllByRole("button", { name: "Cancel promo" }).at(-1));
  await press("Lock and Use, HEMAT10", "Back");
  expect(getOpenBill()?.voucher ?? null).toBeNull();
});

test("when the backend's list arrives, no voucher changes its place, and two with the same id are changed separately", async () => {
  const backend = await connectDevice();
  const items = ["HEMAT10", "BARU5", "BARU6", "TEMAN15"].map((code) => {
    return { voucherId: { TEMAN15: "1", HEMAT10: "2" }[code] ?? "3", code, amount: 5000 };
  });
  const answer = backend.holdNext("GET main/get-voucher", { body: { data: { items } } });
  act(() => void pressSystemBack());
  await pause();
  act(() => openRoute("Voucher"));
  await pause();
  const readCodes = () =>
    screen
      .getAllByRole("button", { name: /^Lock and Use/ })
      .map(({ props }) => props.accessibilityLabel.split(", ")[1]);
  expect(readCodes()).toEqual(["TEMAN15", "HEMAT10"]);
  answer.send();
  await waitFor(() => expect(readCodes()).toEqual(["TEMAN15", "HEMAT10", "BARU5", "BARU6"]));
  fireEvent.press(screen.getByRole("button", { name: "Lock and Use, BARU5" }));
  expect(readCodes()).toEqual(["TEMAN15", "HEMAT10", "BARU6"]);
  await pause();
  expect(readCodes()).toEqual(["TEMAN15", "HEMAT10", "BARU6"]);
  await backend.close();
});

test.each([
  ["the next guests are served", () => startNewOrder(), undefined],
  ["its guests are paying", () => openRoute("Pay", { total: 45_000 }), undefined],
  ["the cashier went back to its bill", () => openRoute("Cashier"), { code: "MITRA-3F8Q" }],
])(
  "a voucher that is claimed slowly is put on its bill or given back: %s",
  async (_, leave, expected) => {
    const backend = await connectDevice();
    const findVoucher = () =>
      backend.merchant.floor.vouchers.find(({ code }) => code === "MITRA-3F8Q");
    fireEvent.changeText(screen.getByLabelText("Voucher code"), "MITRA-3F8Q");
    await press("Check");
    const answer = backend.holdNext("POST qel_api/external-voucher/burn");
    await press("Apply (Burn)");
    act(leave);
    const routeBefore = navigationRef.getCurrentRoute()?.name;
    answer.send();
    await pause(1000);
    expect(navigationRef.getCurrentRoute()?.name).toBe(routeBefore);
    expect(getOpenBill()?.voucher ?? undefined).toEqual(
      expected && expect.objectContaining(expected),
    );
    expect(findVoucher()?.quota).toBe(expected ? 0 : 1);
    await backend.close();
  },
);
