import type { Page } from "@playwright/test";
import type { DemoBackend } from "../../demo/backend";
import { expect, test } from "./device";
import { findLayoutFaults } from "./layout";
import {
  addPrinter,
  bindDevice,
  choose,
  clockIn,
  dish,
  enter,
  openFromMenu,
  openTill,
  payFromDetails,
  payInCash,
  press,
  pressUntil,
  seat,
  seePaid,
  signIn,
} from "./people";

test.use({ actionTimeout: 6000 });
/** Names and sums are as long as they get. */
const FEAST = "Paket Nasi Tumpeng Keluarga Besar";

function sellFeast({ merchant }: DemoBackend): void {
  const [first] = merchant.catalogue.items;
  if (first)
    Object.assign(first, { name: FEAST, price: 12_450_000, promoPrice: null, stockQty: null });
}

/** Looks at one screen after the other, and in the end says what is wrong on all of them. */
function createSurvey(page: Page) {
  const faults: string[] = [];
  const look = async (screen: string) => {
    faults.push(...(await findLayoutFaults(page, screen)));
  };
  return { look, faults };
}

const heading = (page: Page, name: string | RegExp) =>
  page.getByRole("heading", { name }).filter({ visible: true }).first();

test("what leads to a till can be read at every size", async ({ page, backend }) => {
  const { look, faults } = createSurvey(page);
  await page.goto("/");
  await expect(page.getByRole("radio").first()).toBeVisible();
  await look("SelectBranch");
  await press(page, "Select Branch");
  await expect(heading(page, "Select Terminal")).toBeVisible();
  await look("TerminalPicker");
  await press(page, /KMGKSR1/);
  await page.getByRole("textbox", { name: "Terminal PIN" }).waitFor();
  await look("TerminalPin");
  await bindDevice(page, backend);
  await look("Login");
  await press(page, "Forgot PIN?");
  await look("ForgotPin");
  await page.goBack();
  await signIn(page, backend, "bima");
  await expect(page.getByText(/% vs yesterday$/)).toBeVisible();
  await look("Dashboard");
  await press(page, /^Attendance/);
  await look("Attendance");
  await page.goBack();
  await clockIn(page, backend);
  await page.getByRole("textbox", { name: "Opening Float" }).fill("12300000");
  await look("Shift");
  expect(faults).toEqual([]);
});

test("an order can be read at every size, from its first dish to its receipt", async ({
  page,
  backend,
}) => {
  test.slow();
  sellFeast(backend);
  payFromDetails(backend);
  const { look, faults } = createSurvey(page);
  await bindDevice(page, backend);
  await openTill(page, backend);
  await choose(page, /^Favorites/);
  for (let n = 0; n < 3; n++) await dish(page, FEAST).click();
  await dish(page, "Roti Bakar").click();
  await look("Cashier");
  await press(page, "Promo");
  await look("PromotionList");
  await page.goBack();
  await press(page, /^Custom/);
  await look("CustomMenu");
  await page.goBack();
  await press(page, /^(Transaction Mode|DINE IN|Dine In)$/);
  await choose(page, "DINE IN");
  await choose(page, "A3");
  await look("DineIn");
  await press(page, /^Add Menu$/);
  await press(page, "Save");
  await look("LoadOrder");
  await press(page, "Load");
  await press(page, /^Pay \|/);
  await look("CartDetail");
  await press(page, "Move Items");
  await look("MoveItems");
  await page.goBack();
  await press(page, "Split Bill");
  await look("SplitBill");
  await page.goBack();
  await press(page, /^Bill Preview/);
  await look("BillPreview");
  await page.goBack();
  await page.goBack();
  await openFromMenu(page, "Tables");
  await press(page, /^A3, Occupied/);
  await look("Tables");
  await press(page, "Move Table");
  await look("MoveTable");
  await page.goBack();
  await press(page, /^A3, Occupied/);
  await press(page, /^Open Order/);
  await press(page, /^Pay \|/);
  await pressUntil(
    page.getByRole("button", { name: /^Pay \|/ }).first(),
    page.getByRole("radio", { name: /^Exact amount/ }),
  );
  for (const way of [/^Cash/, /^Non-Cash/, "Deposit", /^Pluxee/, "Online Payment"]) {
    await choose(page, way);
    await look(`Pay ${way}`);
  }
  await choose(page, "QRIS");
  await press(page, /^Pay .*Rp/);
  await look("Qris");
  await page.goBack();
  await press(page, "Yes, cancel");
  await choose(page, /^Cash/);
  await choose(page, /^Other amount/);
  await page.getByLabel("Custom amount payment").fill("50000000");
  await press(page, /^Pay Rp/);
  await seePaid(page);
  await look("Success");
  await press(page, "Print Receipt");
  await look("Receipt");
  expect(faults).toEqual([]);
});

test("the books can be read at every size", async ({ page, backend }) => {
  test.slow();
  sellFeast(backend);
  const { look, faults } = createSurvey(page);
  await bindDevice(page, backend);
  await openTill(page, backend);
  await choose(page, /^Favorites/);
  await dish(page, FEAST).click();
  await payInCash(page);
  await seePaid(page);
  await page.goBack();
  await openFromMenu(page, "Sales History");
  await expect(heading(page, "Sales History")).toBeVisible();
  await look("History");
  await press(page, /^Void per Item/);
  await press(page, `${FEAST} +`);
  await look("Cancel");
  await page.goBack();
  await openFromMenu(page, "Recap Detail");
  await look("Recap");
  await press(page, /^Close Shift/);
  for (const key of "12345678") await press(page, key);
  await look("EndShift");
  await page.goBack();
  await openFromMenu(page, "Members");
  await choose(page, /Agus Firmansyah/);
  await look("Member");
  await press(page, "Scan QR");
  await look("QrScan");
  await page.goBack();
  await press(page, "Vouchers");
  await look("Voucher");
  await page.goBack();
  await press(page, "Deposit / Top Up");
  await press(page, /^Full Top Up Form/);
  await look("TopupDeposit");
  await page.goBack();
  await openFromMenu(page, "Expenses");
  await press(page, "+ Add");
  await page
    .getByRole("textbox", { name: /^Expense name/ })
    .fill("Sewa gedung dan listrik bulan ini");
  await page.getByRole("textbox", { name: /^Amount/ }).fill("45000000");
  await look("Expense form");
  await press(page, "Save Expense");
  await look("Expense");
  await openFromMenu(page, "Petty Cash");
  await press(page, /Record Petty Cash/);
  await page.getByRole("textbox", { name: /^Amount/ }).fill("25000000");
  await page.getByRole("textbox", { name: /^Description/ }).fill("Es batu dan perlengkapan dapur");
  await look("PettyCashForm");
  await press(page, /^Save/);
  await look("PettyCash saved");
  await press(page, "Petty Cash Detail");
  await look("PettyCashDetail");
  await press(page, "Back to List");
  await look("PettyCash");
  expect(faults).toEqual([]);
});

test("what a shop is set up with can be read at every size", async ({ page, backend }) => {
  test.slow();
  const { look, faults } = createSurvey(page);
  await bindDevice(page, backend);
  await openTill(page, backend);
  await openFromMenu(page, "Menu Management");
  await look("MenuManagement");
  await openFromMenu(page, "Dashboard");
  await press(page, /^Bookings/);
  await look("Booking");
  await page.goBack();
  await addPrinter(page);
  await look("Printers");
  await page.goBack();
  await look("Settings");
  for (const [name, screen] of [
    [/^Menu Print/, "MenuPrinting"],
    [/^Stock/, "Stock"],
    [/^Table Timer/, "TableTimer"],
    [/^Sync/, "Sync"],
    [/^App Log/, "Log"],
    [/^Help/, "Help"],
    [/^About/, "About"],
  ] as const) {
    await press(page, name);
    await look(screen);
    await page.goBack();
  }
  expect(faults).toEqual([]);
});

test("guests and cooks can read their screens at every size", async ({
  page,
  backend,
  browser,
}) => {
  test.slow();
  sellFeast(backend);
  const open = async (code: string) => {
    const device = await (await browser.newContext({ baseURL: backend.url })).newPage();
    await device.setViewportSize({ width: 1280, height: 800 });
    await bindDevice(device, backend, code);
    return device;
  };
  const [kitchen, display, board] = await Promise.all([
    open("KMGDPR1"),
    open("KMGVIEW1"),
    open("KMGANT1"),
    bindDevice(page, backend).then(() => openTill(page, backend)),
  ]);
  await Promise.all([
    signIn(kitchen, backend, "sekar"),
    enter(display, backend, "ratna"),
    enter(board, backend, "ratna"),
  ]);
  const guests = createSurvey(display);
  const queue = createSurvey(board);
  const cooks = createSurvey(kitchen);
  await guests.look("Idle");
  await choose(page, /^Favorites/);
  for (const name of [FEAST, "Roti Bakar", "Nasi Goreng Kampung"]) await dish(page, name).click();
  await seat(page, "A3");
  await expect(display.getByText("Nasi Goreng Kampung")).toBeVisible();
  await guests.look("CustomerDisplay");
  await payInCash(page);
  await seePaid(page);
  await guests.look("CustomerDisplay paid");
  await expect(kitchen.getByRole("button", { name: /^0001/ })).toBeVisible();
  await cooks.look("Kitchen");
  await press(kitchen, /^0001/);
  await cooks.look("Kitchen ticket");
  await queue.look("QueueView");
  await page.goBack();
  await openFromMenu(page, "Tamboru Orders");
  const till = createSurvey(page);
  await till.look("QelOrder");
  await press(page, /^TO-1201/);
  await till.look("QelOrder sheet");
  expect([guests, queue, cooks, till].flatMap(({ faults }) => faults)).toEqual([]);
});
