/*
 * Drives the scan screen through the app's navigation stacks, with rows in the local database and
 * a camera that the tests operate by hand. Before each test the database is filled, the stacks are
 * rendered and the scan screen is opened. The tests then enter a code by camera or by typing,
 * press the buttons, and compare the resulting route and its parameters. Some also read the open
 * bill, to see that the next screen acted on the code.
 */
import { act, fireEvent, render, screen } from "@testing-library/react-native";
import { DeviceScreen } from "../../../tests/unit/DeviceScreen";
import { GuardedStacks } from "../../app/navigation/GuardedStacks";
import { whenRestored } from "../../backend/outbox/outbox";
import { exec, initDb } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { unitCamera } from "../../platform/camera.unit";
import { setTerminal } from "../../session/binding";
import { setDeviceRole } from "../../session/device/deviceRole";
import { getOpenBill } from "../../shop/orders/openBill";
import { navigationRef, openRoute } from "../navigation";

/**
 * Waits in real time inside `act`, so that state set by database reads and navigation is rendered
 * before the next step looks at the screen.
 */
const pause = (ms = 200) => act(() => new Promise((resolve) => setTimeout(resolve, ms)));
/**
 * Waits after the press because checking and using a code are asynchronous.
 */
const press = async (name: string) => {
  fireEvent.press(screen.getByRole("button", { name }));
  await pause();
};
const choose = (name: string) => fireEvent.press(screen.getByRole("radio", { name }));
const typeCode = (kind: string, text: string) =>
  fireEvent.changeText(screen.getByLabelText(kind, { exact: true }), text);
const readCurrentRoute = () => {
  const { name, params } = navigationRef.getCurrentRoute() ?? {};
  return [name, params];
};
const openScan = async () => {
  act(() => openRoute("QrScan"));
  await pause(300);
};

beforeEach(async () => {
  setLang("en");
  setDeviceRole("kasir");
  setTerminal({ terminalCode: "T01", branchId: "B001", branchName: "Kemang" });
  unitCamera.isAllowed = true;
  // The tables must be there before the rows below are written.
  await Promise.all([initDb(), whenRestored()]);
  // Clears the rows of the previous test first, since the same ids are inserted each time.
  // GRATISONGKIR is a promotion, not a voucher, and NO-QUOTA has a NULL quota, for which a test
  // below expects a refusal.
  await exec(`
    DELETE FROM tr_shiftlog; DELETE FROM ms_member; DELETE FROM ms_voucher; DELETE FROM ms_promotion;
    INSERT INTO tr_shiftlog (id, branchId, status, clockIn) VALUES ('s', 'B001', 'open', '2026');
    INSERT INTO ms_member (id, memberName) VALUES ('MC101', 'Dewi');
    INSERT INTO ms_voucher (id, voucherCode, voucherName, amount, quota, status) VALUES
      ('1', 'TEMAN15', 'Friends', 15000, 1, 'available'),
      ('2', 'NO-QUOTA', 'x', 15000, NULL, 'available');
    INSERT INTO ms_promotion (id, promoCode, promoType, value, flagActive) VALUES
      ('1', 'GRATISONGKIR', 'ongkir', 10000, 1)`);
  render(
    <DeviceScreen>
      <GuardedStacks loggedIn bound />
    </DeviceScreen>,
  );
  await pause();
  await openScan();
});

test("the camera takes one code only, and the cashier screen looks it up", async () => {
  // Held in a variable so that both codes go to the same handler, even if the camera clears its
  // own reference.
  const emit = unitCamera.emit;
  act(() => {
    emit?.("gratisongkir");
    // Arrives before a new render can remove the camera, so it is the ref `awaitsCode` that drops
    // it, not the state.
    emit?.("OTHER");
  });
  expect(unitCamera.emit).toBeNull();
  screen.getByText("gratisongkir");
  await press("Rescan");
  screen.getByText(/^No scan result yet/);
  // Rescanning hides the result but leaves the camera off. It has to be enabled again before
  // another code counts.
  expect(unitCamera.emit).toBeNull();
  await press("Enable Camera");
  act(() => unitCamera.emit?.("gratisongkir"));
  await press("Use");
  await pause();
  expect(readCurrentRoute()).toEqual(["Cashier", { voucherCode: "gratisongkir" }]);
  expect(getOpenBill()?.voucher).toMatchObject({ code: "GRATISONGKIR", kind: "Ongkir" });
});

test("a checked code is used as it is stored, and one that was edited afterwards as it was typed", async () => {
  // The space is trimmed before the lookup, and the route gets the stored spelling: " teman15"
  // becomes TEMAN15 with its amount of 15000.
  typeCode("Voucher", " teman15");
  await press("Check Code");
  screen.getByText(/15.000 - Friends$/);
  await press("Use");
  expect(readCurrentRoute()).toEqual(["Cashier", { voucher: { code: "TEMAN15", amount: 15_000 } }]);

  await openScan();
  typeCode("Voucher", "TEMAN15");
  await press("Check Code");
  // Editing drops the match but keeps the result on show, so "Use" is still there. No voucher is
  // stored as TEMAN1, so the typed text is passed on, without an amount.
  typeCode("Voucher", "TEMAN1");
  await press("Use");
  expect(readCurrentRoute()).toEqual(["Cashier", { voucherCode: "TEMAN1" }]);

  await openScan();
  choose("Member");
  typeCode("Member", "mc101");
  await press("Check Code");
  await press("Use");
  expect(readCurrentRoute()).toEqual(["Cashier", { memberId: "MC101" }]);
  expect(getOpenBill()?.guests.memberId).toBe("MC101");
});

test.each([
  ["Voucher", " ", "Enter the manual code first."],
  ["Voucher", "no-quota", "Voucher code not found in local data."],
  ["Member", "MC102", "Member ID not found in local data."],
])("on the tab %s the code %j is refused", async (tab, code, message) => {
  choose(tab);
  typeCode(tab, code);
  await press("Check Code");
  screen.getByText(message);
  expect(screen.queryByRole("button", { name: "Use" })).toBeNull();
});

test("only members and vouchers need an open shift", async () => {
  // The check still succeeds with a closed shift. The shift is looked at when the code is used,
  // which leads to the shift screen instead of the cashier.
  await exec("UPDATE tr_shiftlog SET status = 'closed', clockOut = '2026'");
  typeCode("Voucher", "TEMAN15");
  await press("Check Code");
  await press("Use");
  expect(readCurrentRoute()[0]).toBe("Shift");
  await openScan();
  choose("Claim");
  // A claim code passes the check if it isn't empty. Its length is tested on use: "tr" has two
  // characters and is refused, while "trm-1" has five and is passed on in capitals.
  typeCode("Claim", "tr");
  await press("Check Code");
  await press("Use");
  screen.getByText("Code too short - at least 3 characters.");
  typeCode("Claim", "trm-1");
  await press("Check Code");
  await press("Use");
  expect(readCurrentRoute()).toEqual(["Install", { code: "TRM-1" }]);
});

test("without the camera a code can be typed", async () => {
  // The camera was already started with permission, so it is turned off and on to make the screen
  // ask again.
  unitCamera.isAllowed = false;
  await press("Disable Camera");
  await press("Enable Camera");
  expect(unitCamera.emit).toBeNull();
  screen.getByText("Camera permission denied - use manual input below.");
});

test("a member who is scanned for a payment is added to it, and the rest of the payment stays", async () => {
  const bill = { total: 45_000, items: [{ id: "m1", name: "Soto", basePrice: 45_000, qty: 1 }] };
  act(() => openRoute("Cashier"));
  act(() => openRoute("Pay", bill));
  await pause();
  // The key identifies this one route, so comparing it at the end proves that the scan returned to
  // the same payment and didn't open a second one.
  const payRouteKey = navigationRef.getCurrentRoute()?.key;
  act(() => openRoute("Member", { ...bill, from: "Pay" }));
  await pause(300);
  await press("Scan QR");
  await pause(300);
  typeCode("Member", "mc101");
  await press("Check Code");
  await press("Use");
  expect(readCurrentRoute()).toEqual(["Pay", { ...bill, memberId: "MC101", customerId: 101 }]);
  expect(navigationRef.getCurrentRoute()?.key).toBe(payRouteKey);
});
