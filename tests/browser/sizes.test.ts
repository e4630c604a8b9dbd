import type { Page } from "@playwright/test";
import type { DemoBackend } from "../../demo/backend";
import { expect, test } from "./device";
import { findLayoutFaults, SMALL_PHONE } from "./layout";
import {
  addPrinter,
  approveVoid,
  bindBrowser,
  chooseOption,
  chooseOrderTable,
  clockIn,
  dishButton,
  expectPaid,
  openFromMenu,
  openTill,
  payInCash,
  showDetailsBeforePayment,
  signInOnPage,
  signInWithoutMenu,
  tapButton,
  tapUntil,
} from "./userSteps";

const LONG_DISH_NAME = "Paket Nasi Tumpeng Keluarga Besar";

/** Gives a dish a long name and a high price, so that names and amounts on the screens are long. */
function setLongDishName({ merchant }: DemoBackend): void {
  const [first] = merchant.catalogue.items;
  if (first)
    Object.assign(first, {
      name: LONG_DISH_NAME,
      price: 12_450_000,
      promoPrice: null,
      stockQty: null,
    });
}

const heading = (page: Page, name: string | RegExp) =>
  page.getByRole("heading", { name }).filter({ visible: true }).first();

/**
 * Returns `look`, which waits for a screen and checks its layout, and `faults`, the list of all
 * faults that `look` has found so far.
 */
function createLayoutCheck(page: Page) {
  const faults: string[] = [];
  const look = async (screen: string, sign = heading(page, screen)) => {
    await expect(sign).toBeVisible();
    faults.push(...(await findLayoutFaults(page, screen)));
  };
  return { look, faults };
}

/**
 * Checks that the buttons and text fields are fully visible on a small tablet, without scrolling.
 * Call it after `look`, which gives the window the bars of the system.
 */
async function expectInSight(page: Page, ...names: string[]): Promise<void> {
  const usualSize = page.viewportSize();
  await page.setViewportSize({ width: 1024, height: 600 });
  for (const name of names) {
    const control = page
      .getByRole("button", { name, exact: true })
      .or(page.getByRole("textbox", { name, exact: true }));
    await expect(control).toBeInViewport({ ratio: 1 });
  }
  if (usualSize) await page.setViewportSize(usualSize);
}

test("the screens from the setup to the first shift are readable at every size", async ({
  page,
  backend,
}) => {
  const { look, faults } = createLayoutCheck(page);
  await page.goto("/");
  await look("Select Branch");
  await tapButton(page, "Select Branch");
  await look("Select Terminal");
  await tapButton(page, /KMGKSR1/);
  await look("Terminal PIN", page.getByRole("textbox", { name: "Terminal PIN" }));
  await bindBrowser(page, backend);
  await look("Login", page.getByRole("textbox", { name: "Password" }));
  await tapButton(page, "Forgot PIN?");
  await look("Forgot PIN");
  await expectInSight(page, "New PIN", "Confirm new PIN", "Send Reset Instructions");
  await page.goBack();
  await signInOnPage(page, backend, "bima");
  await look("Dashboard", page.getByText(/% vs yesterday$/));
  await tapButton(page, /^Attendance/);
  await look("Attendance");
  faults.push(...(await findLayoutFaults(page, "Attendance", [SMALL_PHONE])));
  await page.goBack();
  await clockIn(page, backend);
  await page.getByRole("textbox", { name: "Opening Float" }).fill("12300000");
  await look("Open Shift");
  await page.goBack();
  await expectInSight(page, "0", "Clock Out ›");
  await page.reload();
  await expect(page.getByText(/^Your session has expired/)).toBeVisible();
  await expectInSight(page, "Password", "Sign In");
  await page.getByRole("textbox", { name: "Password" }).fill("wrong");
  await tapButton(page, "Sign In");
  await expect(page.getByText(/^Wrong username/)).toBeVisible();
  await expectInSight(page, "Password", "Sign In");
  expect(faults).toEqual([]);
});

test("the screens from an order's first dish to its receipt are readable at every size", async ({
  page,
  backend,
}) => {
  test.slow();
  setLongDishName(backend);
  for (const [index, tableNumber] of ["OUT20", "MM10"].entries()) {
    Object.assign(backend.merchant.floor.tables[index] ?? {}, { tableNumber, capacity: 12 });
  }
  showDetailsBeforePayment(backend);
  const { look, faults } = createLayoutCheck(page);
  await bindBrowser(page, backend);
  await openTill(page, backend);
  await chooseOption(page, /^Favorites/);
  for (let n = 0; n < 3; n++) await dishButton(page, LONG_DISH_NAME).click();
  await dishButton(page, "Roti Bakar").click();
  await look("Cashier", page.getByRole("button", { name: /^Pay \|/ }).first());
  await tapButton(page, "Promo");
  await look("Promo & Voucher");
  await page.goBack();
  await tapButton(page, /^Custom/);
  await look("Custom Menu");
  await page.goBack();
  await tapButton(page, /^(Transaction Mode|DINE IN|Dine In)$/);
  await chooseOption(page, "DINE IN");
  await chooseOption(page, "A3");
  await look("Dine In");
  await tapButton(page, /^Add Menu$/);
  await tapButton(page, "Save");
  await look("Saved Orders");
  await tapButton(page, "Load");
  await tapButton(page, /^Pay \|/);
  await look("Order Details");
  await tapButton(page, "Move Items");
  await look("Move Items");
  await page.goBack();
  await tapButton(page, "Split Bill");
  await look("Split Bill");
  await page.goBack();
  await tapButton(page, /^Bill Preview/);
  await look("Bill Preview");
  await page.goBack();
  await page.goBack();
  await openFromMenu(page, "Tables");
  await look("Tables", page.getByText("OUT20"));
  faults.push(...(await findLayoutFaults(page, "Tables", [SMALL_PHONE])));
  await tapButton(page, /^A3, Occupied/);
  await look("Table A3");
  await tapButton(page, "Move Table");
  await look("Move Table");
  await page.goBack();
  await tapButton(page, /^A3, Occupied/);
  await tapButton(page, /^Open Order/);
  await tapButton(page, /^Pay \|/);
  await tapUntil(
    page.getByRole("button", { name: /^Pay \|/ }).first(),
    page.getByRole("radio", { name: /^Exact amount/ }),
  );
  for (const paymentMethod of ["Cash", "Non-Cash", "Member Deposit", "Pluxee / Ultra", "Online"]) {
    const tab = page.getByRole("radio", { name: new RegExp(`^${paymentMethod}`) });
    await tab.click();
    await look(paymentMethod, tab);
  }
  await chooseOption(page, "QRIS");
  await tapButton(page, /^Pay .*Rp/);
  await look("QRIS");
  const paid = heading(page, "Payment Successful");
  await tapUntil(page.getByRole("button", { name: /^Check/ }), paid);
  await look("Payment Successful");
  await tapButton(page, "Print Receipt");
  await look("Receipt Summary");
  expect(faults).toEqual([]);
});

test("the screens for history, shifts, members and expenses are readable at every size", async ({
  page,
  backend,
}) => {
  test.slow();
  setLongDishName(backend);
  const { look, faults } = createLayoutCheck(page);
  await bindBrowser(page, backend);
  await openTill(page, backend);
  await chooseOption(page, /^Favorites/);
  await dishButton(page, LONG_DISH_NAME).click();
  await payInCash(page);
  await expectPaid(page);
  await page.goBack();
  await openFromMenu(page, "Sales History");
  await look("Sales History");
  await expectInSight(page, "Void", "Void per Item ›");
  await tapButton(page, /^Void per Item/);
  await tapButton(page, `${LONG_DISH_NAME} +`);
  await look("Cancel Order / Items");
  await tapButton(page, /^Yes, Void/);
  await approveVoid(page, { id: "1", pin: "998877" });
  await expect(page.getByText(/attempts left/)).toBeVisible();
  await look("Supervisor Approval");
  await expectInSight(page, "Supervisor PIN", "Approve");
  await tapButton(page, "Cancel");
  await page.goBack();
  await openFromMenu(page, "Recap Detail");
  await look("Shift Recap");
  await tapButton(page, /^Close Shift/);
  for (const key of "12345678") await tapButton(page, key);
  await look("Close Shift");
  faults.push(...(await findLayoutFaults(page, "Close Shift", [SMALL_PHONE])));
  await expectInSight(page, "0");
  await page.goBack();
  await openFromMenu(page, "Members");
  await chooseOption(page, /Agus Firmansyah/);
  await look("Members");
  await tapButton(page, "Scan QR");
  await look("Scan QR");
  await page.goBack();
  await tapButton(page, "Vouchers");
  await look("Vouchers / Promos");
  await page.goBack();
  await tapButton(page, "Deposit / Top Up");
  await tapButton(page, /^Full Top Up Form/);
  await look("Deposit Top Up");
  await page.goBack();
  await openFromMenu(page, "Expenses");
  await tapButton(page, "+ Add");
  await page
    .getByRole("textbox", { name: /^Expense name/ })
    .fill("Sewa gedung dan listrik bulan ini");
  await page.getByRole("textbox", { name: /^Amount/ }).fill("45000000");
  await look("Add Expense");
  await tapButton(page, "Save Expense");
  await look("Branch Expenses");
  await openFromMenu(page, "Petty Cash");
  await tapButton(page, /Record Petty Cash/);
  await page.getByRole("textbox", { name: /^Amount/ }).fill("25000000");
  await page.getByRole("textbox", { name: /^Description/ }).fill("Es batu dan perlengkapan dapur");
  await look("Petty Cash Form");
  await tapButton(page, /^Save/);
  await look("Petty Cash Recorded");
  await tapButton(page, "Petty Cash Detail");
  await look("Petty Cash Detail");
  await tapButton(page, "Back to List");
  await look("Petty Cash");
  expect(faults).toEqual([]);
});

test("the screens for the menu, bookings and settings are readable at every size", async ({
  page,
  backend,
}) => {
  test.slow();
  const { look, faults } = createLayoutCheck(page);
  await bindBrowser(page, backend);
  await openTill(page, backend);
  await openFromMenu(page, "Menu Management");
  await look("Menu Management");
  await openFromMenu(page, "Dashboard");
  await tapButton(page, /^Bookings/);
  await look("Bookings");
  await page.goBack();
  await addPrinter(page);
  await look("Printers");
  await page.goBack();
  await look("Settings");
  for (const [name, screen] of [
    [/^Menu Print/, "Menu Printing"],
    [/^Stock/, "Stock Settings"],
    [/^Table Timer/, "Table Timer"],
    [/^Sync/, "Sync"],
    [/^App Log/, "App Log"],
    [/^Help/, "Help"],
    [/^About/, "About the App"],
    [/^Idle Screen/, "Kopi Lembayung Kemang"],
  ] as const) {
    await tapButton(page, name);
    await look(screen);
    await page.goBack();
  }
  expect(faults).toEqual([]);
});

test("the screens for guests and the kitchen are readable at every size", async ({
  page,
  backend,
  browser,
}) => {
  test.slow();
  setLongDishName(backend);
  const open = async (code: string) => {
    const device = await (await browser.newContext({ baseURL: backend.url })).newPage();
    await device.setViewportSize({ width: 1280, height: 800 });
    await bindBrowser(device, backend, code);
    return device;
  };
  const [kitchen, display, board] = await Promise.all([
    open("KMGDPR1"),
    open("KMGVIEW1"),
    open("KMGANT1"),
    bindBrowser(page, backend).then(() => openTill(page, backend)),
  ]);
  await Promise.all([
    signInOnPage(kitchen, backend, "sekar"),
    signInWithoutMenu(display, backend, "ratna"),
    signInWithoutMenu(board, backend, "ratna"),
  ]);
  const guests = createLayoutCheck(display);
  const queue = createLayoutCheck(board);
  const cooks = createLayoutCheck(kitchen);
  await guests.look("Welcome", display.getByText(/^Welcome/));
  await chooseOption(page, /^Favorites/);
  for (const name of [LONG_DISH_NAME, "Roti Bakar", "Nasi Goreng Kampung"])
    await dishButton(page, name).click();
  await chooseOrderTable(page, "A3");
  await guests.look("Running order", display.getByText("Nasi Goreng Kampung"));
  await payInCash(page);
  await expectPaid(page);
  await guests.look("Paid order", display.getByText("Payment Successful"));
  const ticket = kitchen.getByRole("button", { name: /^0001/ });
  await cooks.look("Kitchen", ticket);
  await ticket.click();
  await cooks.look("Ticket", kitchen.getByRole("button", { name: "Start Cooking" }));
  await queue.look("Queue", board.getByText("0001"));
  await page.goBack();
  await openFromMenu(page, "Tamboru Orders");
  const till = createLayoutCheck(page);
  await till.look("Tamboru Orders");
  await tapButton(page, /^TO-1201/);
  await till.look("Online order", page.getByRole("button", { name: "Accept Order" }));
  expect([guests, queue, cooks, till].flatMap(({ faults }) => faults)).toEqual([]);
});
