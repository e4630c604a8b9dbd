import type { Browser, Page } from "@playwright/test";
import type { DemoBackend } from "../../demo/backend";
import { expect, SIZES, test } from "./device";
import {
  bindBrowser,
  chooseOption,
  chooseOrderTable,
  dishButton,
  expectPaid,
  openFromMenu,
  openTill,
  payInCash,
  pushQueue,
  showDetailsBeforePayment,
  tapButton,
} from "./userSteps";

/** The button of a table on the map, if it has this state. */
const tableButton = (page: Page, number: string, state: string) =>
  page.getByRole("button", { name: new RegExp(`^${number}, ${state}`) });

/** Opens Sekar's phone, which is a terminal of its own. */
async function openPhone(browser: Browser, backend: DemoBackend): Promise<Page> {
  const [, [, viewport]] = SIZES;
  const context = await browser.newContext({ viewport, baseURL: backend.url });
  const phone = await context.newPage();
  await bindBrowser(phone, backend, "KMGBAR1");
  await openTill(phone, backend, "sekar");
  return phone;
}

/** Pays the order in cash, and leaves the screen after the payment. */
async function pay(page: Page): Promise<void> {
  await payInCash(page);
  await expectPaid(page);
  await page.goBack();
}

const tillSalesOf = ({ merchant }: DemoBackend) =>
  merchant.orders.filter(({ source }) => source === "POS");

test("a move to another table is shown on both devices, and the guests pay once", async ({
  page,
  backend,
  browser,
}) => {
  const [phone] = await Promise.all([
    openPhone(browser, backend),
    bindBrowser(page, backend).then(() => openTill(page, backend)),
  ]);
  await chooseOption(phone, /^Favorites/);
  await dishButton(phone, "Es Teh").click();
  await chooseOrderTable(phone, "A3");
  await tapButton(phone, /^View Order/);
  await tapButton(phone, "Save");

  await tapButton(phone, "+ New Transaction");

  await openFromMenu(page, "Tables");
  await expect(tableButton(page, "A3", "Occupied")).toBeVisible();
  await openFromMenu(phone, "Tables");
  await tableButton(phone, "A3", "Occupied").click();
  await tapButton(phone, "Move Table");
  await chooseOption(phone, "B2");
  await tapButton(phone, "Move Table ›");
  await expect(phone.getByText(/A3 .*B2/)).toBeVisible();
  await tapButton(phone, "Open in Cashier ›");
  // The map is refreshed each time that it is opened.
  await page.goBack();
  await openFromMenu(page, "Tables");
  await expect(tableButton(page, "B2", "Occupied")).toBeVisible();
  await expect(tableButton(page, "A3", "Available")).toBeVisible();

  await tapButton(phone, /^View Order/);
  await pay(phone);
  await pushQueue(phone);
  await expect
    .poll(() => tillSalesOf(backend))
    .toMatchObject([{ paymentStatus: "PAID", total: 12_600, tableNumber: "B2" }]);
});

test("two of three coffees are moved to another table, and each table pays its own dishes", async ({
  page,
  backend,
}) => {
  showDetailsBeforePayment(backend);
  await bindBrowser(page, backend);
  await openTill(page, backend);
  await chooseOption(page, /^Favorites/);
  for (let n = 0; n < 3; n++) await dishButton(page, "Es Kopi Susu").click();
  await chooseOrderTable(page, "A1");
  await tapButton(page, "Save");
  await tapButton(page, "Load");
  await dishButton(page, "Es Teh").click();
  await tapButton(page, /^Pay \|/);
  await tapButton(page, "Move Items");
  // All three coffees are selected at first.
  await page.getByRole("checkbox", { name: /Es Kopi Susu/ }).click();
  await tapButton(page, "Es Kopi Susu −");
  await chooseOption(page, /^A2/);
  await tapButton(page, "Move Items ›");
  await tapButton(page, "Open in Cashier");
  await pay(page);

  await openFromMenu(page, "Tables");
  await tableButton(page, "A2", "Occupied").click();
  await tapButton(page, "Open Order ›");
  await pay(page);
  await pushQueue(page);
  await expect
    .poll(() => tillSalesOf(backend))
    .toMatchObject([
      { paymentStatus: "PAID", total: 37_800, tableNumber: "A1" },
      { paymentStatus: "PAID", total: 50_400, tableNumber: "A2" },
    ]);
});
