import type { Browser, Page } from "@playwright/test";
import type { DemoBackend } from "../../demo/backend";
import { expect, SIZES, test } from "./device";
import {
  bindDevice,
  choose,
  dish,
  openFromMenu,
  openTill,
  payFromDetails,
  payInCash,
  press,
  push,
  seat,
  seePaid,
} from "./people";

/** The button of a table on the map, if it has this state. */
const tile = (page: Page, number: string, state: string) =>
  page.getByRole("button", { name: new RegExp(`^${number}, ${state}`) });

/** Opens Sekar's phone, which is a terminal of its own. */
async function openPhone(browser: Browser, backend: DemoBackend): Promise<Page> {
  const [, [, viewport]] = SIZES;
  const context = await browser.newContext({ viewport, baseURL: backend.url });
  const phone = await context.newPage();
  await bindDevice(phone, backend, "KMGBAR1");
  await openTill(phone, backend, "sekar");
  return phone;
}

/** Pays the order in cash, and leaves the screen after the payment. */
async function pay(page: Page): Promise<void> {
  await payInCash(page);
  await seePaid(page);
  await page.goBack();
}

const soldAt = ({ merchant }: DemoBackend) =>
  merchant.orders.filter(({ source }) => source === "POS");

test("guests who change tables are seen on both devices, and pay once", async ({
  page,
  backend,
  browser,
}) => {
  const [phone] = await Promise.all([
    openPhone(browser, backend),
    bindDevice(page, backend).then(() => openTill(page, backend)),
  ]);
  await choose(phone, /^Favorites/);
  await dish(phone, "Es Teh").click();
  await seat(phone, "A3");
  await press(phone, /^View Order/);
  await press(phone, "Save");

  await press(phone, "+ New Transaction");

  await openFromMenu(page, "Tables");
  await expect(tile(page, "A3", "Occupied")).toBeVisible();
  await openFromMenu(phone, "Tables");
  await tile(phone, "A3", "Occupied").click();
  await press(phone, "Move Table");
  await choose(phone, "B2");
  await press(phone, "Move Table ›");
  await expect(phone.getByText(/A3 .*B2/)).toBeVisible();
  await press(phone, "Open in Cashier ›");
  // The map is refreshed each time that it is opened.
  await page.goBack();
  await openFromMenu(page, "Tables");
  await expect(tile(page, "B2", "Occupied")).toBeVisible();
  await expect(tile(page, "A3", "Available")).toBeVisible();

  await press(phone, /^View Order/);
  await pay(phone);
  await push(phone);
  await expect
    .poll(() => soldAt(backend))
    .toMatchObject([{ paymentStatus: "PAID", total: 12_600, tableNumber: "B2" }]);
});

test("two of three coffees go to another table, and both tables pay what was ordered", async ({
  page,
  backend,
}) => {
  payFromDetails(backend);
  await bindDevice(page, backend);
  await openTill(page, backend);
  await choose(page, /^Favorites/);
  for (let n = 0; n < 3; n++) await dish(page, "Es Kopi Susu").click();
  await seat(page, "A1");
  await press(page, "Save");
  await press(page, "Load");
  await dish(page, "Es Teh").click();
  await press(page, /^Pay \|/);
  await press(page, "Move Items");
  // All three coffees are selected at first.
  await page.getByRole("checkbox", { name: /Es Kopi Susu/ }).click();
  await press(page, "Es Kopi Susu −");
  await choose(page, /^A2/);
  await press(page, "Move Items ›");
  await press(page, "Open in Cashier");
  await pay(page);

  await openFromMenu(page, "Tables");
  await tile(page, "A2", "Occupied").click();
  await press(page, "Open Order ›");
  await pay(page);
  await push(page);
  await expect
    .poll(() => soldAt(backend))
    .toMatchObject([
      { paymentStatus: "PAID", total: 37_800, tableNumber: "A1" },
      { paymentStatus: "PAID", total: 50_400, tableNumber: "A2" },
    ]);
});
