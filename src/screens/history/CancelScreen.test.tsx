/*
 * Tests the screen that voids dishes of a stored sale, from the saved sale to the database rows
 * and the printed detail. Each test gets a new backend and emptied sales tables, saves the same
 * two-dish sale if it needs one, and then opens the screen through the app's navigation. The
 * amounts are chosen so that the refund, the new total and the open balance are all different
 * numbers and can't be confused on the screen.
 */
import { act, fireEvent, render, screen } from "@testing-library/react-native";
import { Dimensions } from "react-native";
import type { DemoBackend } from "../../../demo/backend";
import { DeviceScreen } from "../../../tests/unit/DeviceScreen";
import { connectTill } from "../../../tests/unit/device";
import { GuardedStacks } from "../../app/navigation/GuardedStacks";
import { exec, initDb, query, queryFirst } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { setDeviceRole } from "../../session/device/deviceRole";
import { saveSale } from "../../shop/sales/saleWriter";
import { openRoute } from "../navigation";

const pause = (ms = 400) => act(() => new Promise((resolve) => setTimeout(resolve, ms)));
/**
 * Several buttons can have the same name, for example on a screen and on a dialog over it. The
 * last one in the tree is taken. It throws if there is none.
 */
const findButton = (name: string | RegExp) =>
  screen.getAllByRole("button", { name }).at(-1) as never;
const press = async (name: string | RegExp) => {
  fireEvent.press(findButton(name));
  await pause();
};

const window = { width: 1280, height: 800, scale: 1, fontScale: 1 };
/**
 * One piece costs 27,500 plus 3,000 for the egg. Two pieces make 61,000, less the line's discount
 * of 1,500 is 59,500, so voiding one piece refunds 29,750.
 */
const soup = { id: "m1", name: "Soto", basePrice: 27_500, qty: 2, discount: 1_500 };
const tea = { id: "m2", name: "Teh", basePrice: 18_900, qty: 1 };

let backend: DemoBackend;
// The window size is set before anything is rendered, and the backend is connected anew because
// each test closes its own at the end.
beforeEach(async () => {
  Dimensions.set({ window, screen: window });
  setLang("en");
  setDeviceRole("kasir");
  backend = await connectTill();
  await initDb();
  await exec(`DELETE FROM tr_saleshead; DELETE FROM tr_salesmenu; DELETE FROM tr_salespayment;
    DELETE FROM tr_shiftlog; DELETE FROM ms_setting;
    INSERT INTO tr_shiftlog (id, branchId, status, clockIn) VALUES ('s', 'B001', 'open', '2026')`);
});
afterEach(() => backend.close());

/**
 * The grand total is always 81,940. Paying less leaves a balance: with 40,000 paid, guests still
 * owe 41,940.
 */
const saveTestSale = (paid: number) =>
  saveSale({
    salesNum: "S1",
    clientId: "c1",
    method: "Tunai",
    grandTotal: 81_940,
    payments: [{ method: "Tunai", amount: paid }],
    items: [{ ...soup, modifiers: [{ name: "Egg", price: 3_000 }] }, tea],
  });

/**
 * Needs the sale to be saved first, as the screen reads it from the database. The "-" stands for a
 * missing table, which the screen leaves out. It doesn't read `total`, so the amounts it shows
 * come from the stored sale.
 */
async function openCancel(orderId: string) {
  render(
    <DeviceScreen size={window}>
      <GuardedStacks loggedIn bound />
    </DeviceScreen>,
  );
  await pause();
  act(() => openRoute("Cancel", { orderId, table: "-", cashier: "Bima", total: 81_940 }));
  await pause(800);
}

/**
 * Goes through the whole approval, from the void button to the supervisor's id and PIN, so it can
 * simply be called again after a failed attempt.
 */
async function approve() {
  await press(/^Yes, Void/);
  const ratna = backend.merchant.staff.find(({ username }) => username === "ratna");
  fireEvent.changeText(screen.getByLabelText("Supervisor ID (numeric)"), ratna?.id ?? "");
  fireEvent.changeText(screen.getByLabelText("Supervisor PIN"), ratna?.pin ?? "");
  await press("Approve");
  await pause(800);
}

test("the refund on the screen is the one that is stored, and a void that couldn't be stored isn't shown as done", async () => {
  for (const branch of backend.merchant.branches) branch.cancelReasons = [];
  await saveTestSale(81_940);
  await openCancel("S1");
  // The sale is fully paid, so the screen must not lead to a payment.
  expect(screen.queryByText(/^Continue to payment/)).toBeNull();
  await press("Soto +");
  // The merchant has no list of reasons, so the note is the reason. Without one, nothing can be
  // voided.
  expect(findButton(/^Yes, Void/)).toBeDisabled();
  fireEvent.changeText(screen.getByLabelText("Note (optional)"), " Gelas pecah ");

  // The trigger aborts the insert of the voided dish, so the write fails inside the database and
  // not in a replaced function.
  await exec(`CREATE TRIGGER refuse BEFORE INSERT ON tr_cancelmenu
    BEGIN SELECT RAISE(ABORT, 'full'); END`);
  await approve();
  await exec("DROP TRIGGER refuse");
  expect(screen.queryByText(/^Void recorded/)).toBeNull();
  // The total is unchanged, so a refused void leaves no half-written result such as a reduced sale
  // without its voided dish.
  expect(await queryFirst("SELECT grandTotal FROM tr_saleshead")).toEqual({ grandTotal: 81_940 });

  await approve();
  screen.getByText(/^Void recorded/);
  // 81,940 less the refund of 29,750 leaves 52,190. The sale stays "paid", since a piece of soup
  // and the tea remain.
  expect(screen.getAllByText(/52\.190/).length).toBeGreaterThan(0);
  expect(await queryFirst("SELECT status, grandTotal FROM tr_saleshead")).toEqual({
    status: "paid",
    grandTotal: 52_190,
  });
  // One of two pieces was voided, and the trimmed note is stored where the id of a reason would
  // be.
  expect(await query("SELECT menuId, qty, reasonId FROM tr_cancelmenu")).toEqual([
    { menuId: "m1", qty: 1, reasonId: "Gelas pecah" },
  ]);
  // One piece is left and none is chosen, so a second press voids nothing.
  screen.getByText("1x Soto");
  expect(findButton(/^Yes, Void/)).toBeDisabled();
  await press("Print Void Detail");
  expect(screen.getAllByText(/29\.750/).length).toBeGreaterThan(0);
  screen.getByText("Reason: Gelas pecah");
});

test("the void screen leads to a payment of only the amount that guests still owe", async () => {
  await saveTestSale(40_000);
  await openCancel("S1");
  await press(/^Remaining bill Rp 41\.940/);
  screen.getByText(/Rp 40\.000 of Rp 81\.940 collected/);
  screen.getByRole("button", { name: /41\.940$/ });
});

test("a sale that another till has voided is shown as void, without its dishes", async () => {
  await saveTestSale(81_940);
  // Changes the stored row directly, so the void isn't one made on this screen. After its own
  // void, the screen would keep the form open for the refund and receipt.
  await exec("UPDATE tr_saleshead SET status = 'void'");
  await openCancel("S1");
  screen.getByText("Void");
  expect(screen.queryByText(/Soto/)).toBeNull();
});

test("a sale that isn't stored on this device is reported as not found", async () => {
  await openCancel("ORD-1206");
  screen.getByText("Order ORD-1206 not found in the local database");
  // Without an order there is no number to name, so only the general title may appear and not the
  // sentence about the local database.
  act(() => openRoute("Cancel"));
  await pause();
  screen.getByText("Order not found");
  expect(screen.queryByText(/local database/)).toBeNull();
});
