import type { Page } from "@playwright/test";
import type { DemoBackend } from "../../demo/backend";
import { printedTextsOf } from "../../demo/paper";
import { expect, test } from "./device";
import {
  addPrinter,
  approveVoid,
  bindBrowser,
  chooseOption,
  chooseOrderTable,
  dishButton,
  enterOwnerPin,
  expectPaid,
  findStaffMember,
  openFromMenu,
  openPayment,
  openTill,
  payInCash,
  pushQueue,
  signInOnPage,
  signOut,
  tapButton,
  tapUntil,
  waitForBackend,
} from "./userSteps";

/** Errors that a browser reports while the network is down. */
const OUTAGE_ERRORS = /net::ERR_|^WebSocket connection/;

/** Adds all errors of the page to `errors`, except those that an outage causes. */
function collectErrors(page: Page, errors: string[]): void {
  page.on("pageerror", ({ message }) => errors.push(message));
  page.on("console", (message) => {
    const isError = message.type() === "error" && !OUTAGE_ERRORS.test(message.text());
    if (isError) errors.push(`${message.text()} ${message.location().url}`);
  });
}

/**
 * Makes the merchant's backend unreachable, or ends that. The app's own files can still be loaded,
 * so the page can be reloaded.
 */
async function setFault(backend: DemoBackend, name: "none" | "unreachable"): Promise<void> {
  await fetch(`${backend.url}/demo/trouble`, { method: "POST", body: JSON.stringify({ name }) });
}

async function startOrder(page: Page, dishes: string[]): Promise<void> {
  await openFromMenu(page, "Orders");
  await chooseOption(page, /^Favorites/);
  for (const name of dishes) await dishButton(page, name).click();
}

async function openShop(page: Page, backend: DemoBackend): Promise<void> {
  await bindBrowser(page, backend);
  // A supervisor can approve without a network only on a till on which they have signed in before.
  // So the owner signs in now.
  await signInOnPage(page, backend, "ratna");
  // Requests of her session that are still running would be refused after the sign-out.
  await waitForBackend(backend);
  await signOut(page);
  await openTill(page, backend);
  await addPrinter(page);
  await expect.poll(() => backend.printers.papers).toHaveLength(1);
  await page.goBack();
  await openFromMenu(page, "Menu Management");
  const dishRow = page.getByRole("group", { name: "Roti Bakar", exact: true });
  await dishRow.getByRole("switch", { name: "Mark sold out" }).click();
  await startOrder(page, []);
  await expect(dishButton(page, "Roti Bakar")).toBeDisabled();
}

async function serveTable(page: Page, kitchen: Page, { printers }: DemoBackend): Promise<void> {
  await startOrder(page, ["Es Kopi Susu", "Nasi Goreng Kampung"]);
  await page
    .getByText(/^Note \/ discount \/ void/)
    .first()
    .click();
  await page.getByRole("textbox", { name: "Item note (to kitchen)" }).fill("less ice");
  await tapButton(page, /^Save$/);
  await chooseOrderTable(page, "A3");
  await payInCash(page);
  const receipt = page.getByRole("heading", { name: "Receipt Summary" });
  await tapUntil(page.getByRole("button", { name: "Print Receipt" }), receipt);
  await expect.poll(() => printers.papers).toHaveLength(2);
  expect(printedTextsOf(printers.papers[1]?.parts ?? []).join("\n")).toMatch(/TOTAL +Rp 72\.500/);
  await expect(kitchen.getByRole("button", { name: /A3 .*less ice/ })).toBeVisible();
  await tapButton(page, "+ New Transaction");
}

async function serveMember(page: Page): Promise<void> {
  await startOrder(page, ["Kopi Tubruk", "Pisang Goreng Madu"]);
  await openPayment(page);
  await tapButton(page, "Add Voucher");
  await page.getByRole("textbox", { name: "Voucher code" }).fill("teman15");
  await tapButton(page, "Apply");
  await chooseOption(page, "Deposit");
  await page.getByRole("textbox", { name: /^Search member/ }).fill("dewi");
  await chooseOption(page, /Dewi Anggraini/);
  await tapButton(page, "Deduct Rp 31.200");
  await expectPaid(page);
  const newOrder = page.getByRole("button", { name: "New Order" });
  await tapUntil(newOrder, page.getByRole("button", { name: "Saved" }));
}

async function serveOnlineOrder(
  page: Page,
  kitchen: Page,
  { merchant }: DemoBackend,
): Promise<void> {
  await openFromMenu(page, "Tamboru Orders");
  await tapButton(page, /^TO-1201/);
  await tapButton(page, "Accept Order");
  await tapButton(page, "Close");
  await tapButton(kitchen, /^TO-1201/);
  await tapButton(kitchen, "Start Cooking");
  await tapButton(kitchen, "Ready to Serve");
  await expect.poll(() => merchant.orders.find(({ id }) => id === 1201)?.status).toBe("READY");
}

async function voidDish(page: Page, name: string, approver: { id: string; pin: string }) {
  const history = page.getByRole("heading", { name: "Sales History" });
  await tapUntil(page.getByRole("button", { name: "View History" }), history);
  await tapButton(page, /^Void per Item/);
  await tapButton(page, `${name} +`);
  await tapButton(page, /^Yes, Void/);
  await approveVoid(page, approver);
  await expect(page.getByText(/^Void recorded/)).toBeVisible();
  await page.goBack();
}

async function recordExpenses(page: Page): Promise<void> {
  await openFromMenu(page, "Petty Cash");
  await tapButton(page, /Record Petty Cash/);
  await page.getByRole("textbox", { name: /^Amount/ }).fill("25000");
  await page.getByRole("textbox", { name: /^Description/ }).fill("Ice cubes");
  await tapButton(page, /^Save/);
  await tapButton(page, "View List");
  await openFromMenu(page, "Expenses");
  await tapButton(page, "+ Add");
  await page.getByRole("textbox", { name: /^Expense name/ }).fill("Gas");
  await page.getByRole("textbox", { name: /^Amount/ }).fill("45000");
  await tapButton(page, "Save Expense");
  await expect(page.getByText("Gas", { exact: true })).toBeVisible();
}

async function countStock(page: Page): Promise<void> {
  await openFromMenu(page, "Settings");
  await tapButton(page, /^Stock/);
  await tapButton(page, "Roti Bakar −");
  await tapButton(page, /^Save - /);
  await expect(page.getByText(/^Sent [1-9]\d*, .* failed 0/)).toBeVisible();
  await page.goBack();
}

async function closeShop(page: Page, backend: DemoBackend): Promise<void> {
  await openFromMenu(page, "Recap Detail");
  await tapButton(page, /^Close Shift/);
  for (const key of "316400") {
    await page.getByRole("button", { name: key, exact: true }).click();
  }
  await expect(page.getByText("Cash Balanced")).toBeVisible();
  await page.getByRole("button", { name: "Close Shift", exact: true }).click();
  await tapButton(page, "Continue");
  await enterOwnerPin(page, backend);
  await expect(page.getByRole("heading", { name: "Open Shift" })).toBeVisible();
}

test("after a whole day with an outage, the backend has each sale, expense and cash count once", async ({
  page,
  backend,
  browser,
}) => {
  // This test takes as long as several others.
  test.slow();
  const kitchen = await (await browser.newContext({ baseURL: backend.url })).newPage();
  const errors: string[] = [];
  for (const device of [page, kitchen]) collectErrors(device, errors);

  await Promise.all([
    openShop(page, backend),
    bindBrowser(kitchen, backend, "KMGDPR1").then(() => signInOnPage(kitchen, backend, "sekar")),
  ]);

  await serveTable(page, kitchen, backend);
  await serveMember(page);
  await serveOnlineOrder(page, kitchen, backend);

  // The network fails. Then the page is reloaded, as after a power cut.
  await setFault(backend, "unreachable");
  await startOrder(page, ["Es Teh", "Pisang Goreng Madu"]);
  await payInCash(page);
  await voidDish(page, "Pisang Goreng Madu", findStaffMember(backend, "ratna"));
  await recordExpenses(page);
  await page.reload();
  await signOut(page);
  await signInOnPage(page, backend, "bima", "any four letters");
  await signOut(page);

  // After a sign-in without the backend, the till can't send anything until its user signs in
  // again.
  await setFault(backend, "none");
  await signInOnPage(page, backend, "bima");
  await countStock(page);
  await pushQueue(page);
  await expect(page.getByRole("heading", { name: "Offline Queue (0 pending)" })).toBeVisible();
  await page.goBack();
  await closeShop(page, backend);
  await signOut(page);
  await expect(page.getByRole("textbox", { name: "Password" })).toBeVisible();

  const { orders, saleChanges, floor, customers, cashRegister } = backend.merchant;
  expect(orders.filter(({ source }) => source === "POS")).toMatchObject([
    { tableNumber: "A3", paymentStatus: "PAID", payments: [{ amount: 72_500 }] },
    // The backend books payments by deposit in the member's account, not in the order.
    { payments: [] },
    { paymentStatus: "PAID", payments: [{ amount: 39_900 }], refunds: [{ amount: 26_000 }] },
  ]);
  expect(saleChanges).toMatchObject([{ action: "void", voidLines: [{ qty: 1 }] }]);
  expect(customers.find(({ id }) => id === 101)?.depositBalance).toBe(150_000 - 31_200);
  expect(floor.redemptions).toMatchObject([{ code: "TEMAN15", isReleased: false }]);
  expect(floor.expenses).toMatchObject([{ amount: -25_000 }, { amount: -45_000 }]);
  const [countedDish] =
    floor.stockCounts[0]?.items.filter(({ name }) => name === "Roti Bakar") ?? [];
  expect(countedDish?.countedQty).toBe(17);
  const drawer = { openingCash: 300_000, actualCash: 316_400, status: "CLOSED" };
  await expect.poll(() => cashRegister.sessions).toMatchObject([drawer]);
  expect(errors).toEqual([]);
});
