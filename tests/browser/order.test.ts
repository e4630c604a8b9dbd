import type { Page } from "@playwright/test";
import { expect, SIZES, test } from "./device";
import {
  bindBrowser,
  chooseOrderTable,
  dishButton,
  openTill,
  showDetailsBeforePayment,
  signInOnPage,
  signOut,
} from "./userSteps";

const total = (page: Page, amount: string) =>
  page.getByRole("button", { name: new RegExp(`^(Pay|View Order).*${amount}`) });

const savedOrderCard = (page: Page, title: string) =>
  page.getByText(title, { exact: true }).locator("xpath=ancestor::*[.//text()='Load'][1]");

for (const [name, size] of SIZES) {
  test(`on a ${name}, an order gets a note, is saved, loaded again and taken to its payment`, async ({
    page,
    backend,
  }) => {
    await page.setViewportSize(size);
    showDetailsBeforePayment(backend);
    await bindBrowser(page, backend);
    await openTill(page, backend);
    await page.getByRole("radio", { name: /^Favorites/ }).click();
    // All that follows works without a network.
    await page.context().setOffline(true);
    await dishButton(page, "Es Kopi Susu").dblclick();
    await dishButton(page, "Nasi Goreng Kampung").click();
    await expect(total(page, "97.700")).toBeVisible();
    await page
      .getByText(/^Note \/ discount \/ void/)
      .first()
      .click();
    await page.getByRole("textbox", { name: "Item note (to kitchen)" }).fill("less ice");
    await page.getByRole("button", { name: "Save", exact: true }).first().click();

    await page.getByRole("button", { name: "Saved" }).click();
    await savedOrderCard(page, "DINE IN · Guest").getByText("Load").click();
    await dishButton(page, "Es Teh").click();
    await total(page, "110.300").click();
    await expect(page.getByText("Note: less ice")).toBeVisible();
    await page.getByRole("button", { name: /^Pay \| Rp 110.300/ }).click();
    await expect(page.getByRole("radio", { name: "Exact amount Rp 110.300" })).toBeVisible();
  });
}

test("two guests' bills stay separate, and an unsaved one is kept when its cashier signs out", async ({
  page,
  backend,
}) => {
  await bindBrowser(page, backend);
  await openTill(page, backend);
  await page.getByRole("radio", { name: /^Favorites/ }).click();
  await dishButton(page, "Es Teh").click();
  await chooseOrderTable(page, "A1");
  await page.getByRole("button", { name: "Save", exact: true }).click();
  await page.getByRole("button", { name: "+ New Transaction" }).click();
  await page.getByRole("radio", { name: /^Favorites/ }).click();
  await dishButton(page, "Roti Bakar").click();
  await chooseOrderTable(page, "A2");

  // Both bills are saved now, so the app asks nothing before it loads one of them.
  await page.getByRole("button", { name: "Saved" }).click();
  const first = savedOrderCard(page, "DINE IN · Table A1 · Guest");
  await first.getByText("Delete").click();
  await page.getByRole("dialog").getByRole("button", { name: "Cancel" }).click();
  await first.getByText("Load").click();
  await expect(page.getByText(/^DINE IN · Table/).last()).toHaveText(
    "DINE IN · Table A1 - 1 items - Guest",
  );
  await expect(page.getByText("Es Teh").last()).toBeVisible();

  await page.getByRole("button", { name: "Saved" }).click();
  await page.getByRole("button", { name: "+ New Transaction" }).click();
  await page.getByRole("radio", { name: /^Favorites/ }).click();
  await dishButton(page, "Kopi Tubruk").click();
  await signOut(page);
  await signInOnPage(page, backend, "bima");
  await page.getByRole("button", { name: "+ New Transaction" }).click();
  await page.getByRole("button", { name: "Saved" }).click();
  const bills = page.getByText(/^(Dine In) · 1 item · Rp/);
  await expect(bills).toHaveText([/18.900/, /12.600/, /29.400/]);
  expect(new Set(await page.getByText(/^TRX-B001/).allTextContents()).size).toBe(3);
  await expect
    .poll(() => backend.merchant.floor.tables.filter(({ status }) => status === "OCCUPIED"))
    .toMatchObject([{ tableNumber: "A1" }, { tableNumber: "A2" }]);
});
