/** Payments that have to wait for an answer, and what may happen meanwhile. */

import { mkdtemp, readdir, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { act, fireEvent, render, screen, waitFor } from "@testing-library/react-native";
import type { DemoBackend } from "../../../demo/backend";
import { DeviceScreen } from "../../../tests/unit/DeviceScreen";
import { connectTill } from "../../../tests/unit/device";
import { watchStatements } from "../../../tests/unit/statements";
import { GuardedStacks } from "../../app/navigation/GuardedStacks";
import { keepOnlyItems, whenRestored } from "../../backend/outbox/outbox";
import { noteContactTime } from "../../backend/outbox/syncState";
import { exec, initDb, query } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { setJSON } from "../../base/store";
import { unitStore } from "../../platform/keyValue.unit";
import { unitPictures } from "../../platform/pictures.unit";
import { pressSystemBack } from "../../platform/systemBack.unit";
import { setDeviceRole } from "../../session/device/deviceRole";
import type { PayParams } from "../../shop/orders/params";
import { listSavedBills } from "../../shop/orders/savedBills";
import { clearPosPinCache } from "../../shop/payment/posPin";
import { REQUIRE_PROOF_KEY } from "../../shop/posConfig/keys";
import { AppAlertHost } from "../../ui/AppAlertHost";
import { navigationRef, openRoute } from "../navigation";

/**
 * The screens do real asynchronous work against the demo backend and the database, so the queries
 * get up to ten seconds to find their element.
 */
const LONG_TIMEOUT = { timeout: 10_000 };
/**
 * Lets real time pass inside act, so that state updates from promises that settle meanwhile are
 * rendered before the next step.
 */
const pause = (ms = 300) => act(() => new Promise((resolve) => setTimeout(resolve, ms)));
const press = async (name: string | RegExp) => {
  fireEvent.press(await screen.findByRole("button", { name }, LONG_TIMEOUT));
  await pause();
};
const choose = async (name: string | RegExp) => {
  fireEvent.press(await screen.findByRole("radio", { name }, LONG_TIMEOUT));
  await pause();
};
const openPay = async (params: PayParams) => {
  act(() => openRoute("Pay", params));
  await pause();
};
/**
 * Returns once the status button is visible, which means that the QRIS screen is open. Its route
 * params carry the salesNum, clientId and total that the tests compare.
 */
const payByQris = async () => {
  await choose("Online");
  await choose("QRIS");
  await press(/QRIS ›$/);
  await screen.findByRole("button", { name: "Check Status" }, LONG_TIMEOUT);
  return navigationRef.getCurrentRoute()?.params as PayParams;
};
const routeName = () => navigationRef.getCurrentRoute()?.name;
const expectPaid = () => screen.findAllByText("Payment Successful", {}, LONG_TIMEOUT);
/**
 * Reads the whole table without a filter, which works because the setup empties it before each
 * test.
 */
const readPayments = () => query("SELECT paymentMethod, amount FROM tr_salespayment");

const soto = { id: "m1", name: "Soto", basePrice: 89_200, qty: 1 };
const bill = { total: 89_200, items: [soto] };

let backend: DemoBackend;
// The order counts: the backend, the database and the restored outbox have to be ready before the
// outbox is emptied and the screens are rendered. Each test therefore starts without queued items,
// with its own backend and as a cashier.
beforeEach(async () => {
  backend = await connectTill();
  clearPosPinCache();
  setLang("en");
  setDeviceRole("kasir");
  await Promise.all([initDb(), whenRestored()]);
  keepOnlyItems([]);
  noteContactTime();
  // Leaves no orders, payments or drafts of an earlier test behind, and opens one shift.
  await exec(`
    DELETE FROM tr_shiftlog; DELETE FROM tr_saleshead; DELETE FROM tr_salespayment;
    DELETE FROM tr_draftorder;
    INSERT INTO tr_shiftlog (id, branchId, status, clockIn) VALUES ('s', 'B001', 'open', '2026')`);
  render(
    <DeviceScreen>
      <GuardedStacks loggedIn bound />
      <AppAlertHost />
    </DeviceScreen>,
  );
  await pause();
});
afterEach(() => backend.close());

test("a payment that is being made can't be left, and the screen says what it waits for", async () => {
  // Holds the answer back until answer.send(), so the payment is still under way while the test
  // tries to leave the screen.
  const answer = backend.holdNext("GET api/v1/terminals/{id}/pos-config");
  await openPay(bill);
  await choose(/^Exact amount/);
  await press(/^Pay Rp/);
  await screen.findByText("The payment waits for the merchant's answer.", {}, LONG_TIMEOUT);
  // Both ways out are tried, the button on the screen and the system's back. Neither may change
  // the route.
  await press("Back");
  act(() => void pressSystemBack());
  expect(routeName()).toBe("Pay");
  answer.send();
  await expectPaid();
  expect(await readPayments()).toEqual([{ paymentMethod: "cash", amount: 89_200 }]);
});

test("a voucher that is still being checked isn't used if the guest pays in cash meanwhile", async () => {
  // The late answer is a favourable one: a valid voucher of 100,000 for a bill of 40,000. If it
  // were still applied, it could pay the whole bill a second time.
  const answer = backend.holdNext("POST posv1/qel-voucher/validate", {
    body: { data: { valid: true, amount: 100_000 } },
  });
  // One part of a split order, with 40,000 of 89,200 to pay.
  await openPay({ ...bill, total: 40_000, orderTotal: 89_200, splitGroup: true, salesNum: "N1" });
  await choose("Pluxee/Ultra");
  fireEvent.changeText(screen.getByLabelText(/amount/i), "40.000");
  fireEvent.changeText(screen.getByLabelText(/code/i), "PLX-1");
  await press(/^Pay Rp/);
  await choose("Cash");
  await choose(/^Exact amount/);
  await press(/^Pay Rp/);
  await expectPaid();
  // The voucher's answer arrives only after the cash payment has succeeded. The pause then gives a
  // wrong second payment time to reach the table before it is read.
  answer.send();
  await pause();
  expect(await readPayments()).toEqual([{ paymentMethod: "cash", amount: 40_000 }]);
});

test("a manager's PIN can be entered again if checking it has failed", async () => {
  // The demand for a PIN is set at the backend, for each branch, before the payment screen is
  // opened.
  for (const { posConfig } of backend.merchant.branches) {
    posConfig.posBehaviorSettings.requirePinForPayment = true;
  }
  // Links the local sale N1 to the backend's order 1201, which is the order whose payments are
  // counted at the end.
  await exec(`INSERT INTO tr_saleshead (salesNum, onlineOrderId, subtotal, grandTotal, status)
    VALUES ('N1', '1201', 89200, 89200, 'open')`);
  await openPay({ ...bill, salesNum: "N1" });
  await choose(/^Exact amount/);
  await press(/^Pay Rp/);
  const enterPin = async () => {
    fireEvent.changeText(
      await screen.findByLabelText("Supervisor PIN", {}, LONG_TIMEOUT),
      "111222",
    );
    await press("Approve");
  };
  // Makes one particular statement fail as if the disk were broken, so the first attempt breaks
  // off after the PIN was entered.
  watchStatements((sql) => {
    if (sql.includes("COALESCE(paymentMethod")) throw new Error("disk I/O error");
  });
  await enterPin();
  // Without a callback no statement is made to fail, so the second attempt can succeed.
  watchStatements();
  await screen.findByText("Could not start the payment - try again.", {}, LONG_TIMEOUT);
  await enterPin();
  await expectPaid();
  // One payment, not two: the attempt that failed mustn't have left one at the backend.
  expect(backend.merchant.orders.find(({ id }) => id === 1201)?.payments).toHaveLength(1);
});

test("an order that is paid by QRIS is kept with its client id if the app ends", async () => {
  await openPay(bill);
  const first = await payByQris();
  // The order is already saved while the QRIS payment is still open, which is what makes it
  // possible to find it again.
  expect(await listSavedBills()).toMatchObject([{ salesNum: first.salesNum, items: [soto] }]);
  // Replacing all routes unmounts the payment screens and drops their state, which stands for the
  // end of the app. What the next step finds must come from storage.
  act(() => navigationRef.reset({ routes: [{ name: "Dashboard" }] }));
  await openPay({ ...bill, salesNum: first.salesNum });
  // The screen was mounted anew, yet it has to use the same client id as the first attempt.
  expect((await payByQris()).clientId).toBe(first.clientId);
});

test("going back from QRIS and paying in cash pays the order that was saved", async () => {
  await openPay(bill);
  await payByQris();
  expect(await listSavedBills()).toHaveLength(1);
  act(() => void pressSystemBack());
  // Leaving the QRIS screen asks for confirmation first, even with the system's back.
  await press("Yes, cancel");
  await choose("Cash");
  await choose(/^Exact amount/);
  await press(/^Pay Rp/);
  await expectPaid();
  await pause();
  // An empty list shows that the cash payment settled the saved order. Had it created another one,
  // the saved bill would still be listed.
  expect(await listSavedBills()).toEqual([]);
});

test("if the app ends during a QRIS payment, only the rest is due afterwards", async () => {
  await openPay(bill);
  await choose(/^Other amount/);
  // 50,000 of the 89,200 is added as a tender first, so the QRIS payment is for 39,200.
  fireEvent.changeText(screen.getByLabelText("Custom amount payment"), "50000");
  await press("+ Add");
  const { salesNum, total } = await payByQris();
  expect(total).toBe(39_200);

  const [saved] = await listSavedBills();
  expect(saved).toMatchObject({ salesNum });
  act(() => navigationRef.resetRoot({ index: 0, routes: [{ name: "Dashboard" }] }));
  await pause();
  await openPay({ ...bill, salesNum });
  // The bill is opened with its full total again, so the 39,200 can only come from the tender that
  // was saved with the order.
  await screen.findByRole("radio", { name: "Exact amount Rp 39.200" }, LONG_TIMEOUT);
});

test("a payment sends its photo although the user is signed out before the upload begins", async () => {
  const folder = await mkdtemp(join(tmpdir(), "waiting-"));
  // A real file, because the test later checks that it has been uploaded and removed from the
  // folder.
  const path = join(folder, "proof.jpg");
  await writeFile(path, "photo");
  unitPictures.photo = { uri: pathToFileURL(path).href, width: 800, height: 600 };
  unitPictures.cache = pathToFileURL(folder).href;
  await setJSON(REQUIRE_PROOF_KEY, { required: true });
  await openPay({ ...bill, salesNum: "N1" });
  await press("Take Proof Photo");
  await choose(/^Exact amount/);

  // The payment first reads its client id from the store, which is slow now.
  let endWait = () => {};
  // The promise runs its callback at once, so endWait is the real resolver before the payment
  // starts. Until it is called, the store doesn't answer.
  unitStore.gate = new Promise((resolve) => {
    endWait = resolve;
  });
  await press(/^Pay Rp/);
  // Signs the user out while the payment still waits for the store, thus before anything is
  // uploaded.
  screen.rerender(
    <DeviceScreen>
      <GuardedStacks loggedIn={false} bound />
    </DeviceScreen>,
  );
  await pause();
  endWait();
  // The payment has to be completed although its screen is gone. It is polled for, since no text
  // on the screen announces it any more.
  await waitFor(async () => expect(await readPayments()).toHaveLength(1), LONG_TIMEOUT);
  expect(backend.merchant.floor.uploads.size).toBe(1);
  // The local copy of the photo is deleted after the upload, which may take a moment longer.
  await waitFor(async () => expect(await readdir(folder)).toEqual([]));

  // The setting and the picture cache are shared by the tests of this module and would otherwise
  // still apply to a later one.
  await setJSON(REQUIRE_PROOF_KEY, null);
  unitPictures.cache = "";
  await rm(folder, { recursive: true });
});
