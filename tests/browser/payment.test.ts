import type { Page } from "@playwright/test";
import { expect, test } from "./device";
import {
  bindBrowser,
  chooseOption,
  chooseOrderTable,
  openPayment,
  openTill,
  pushQueue,
  showDetailsBeforePayment,
  signInOnPage,
  tapButton,
  tapUntil,
} from "./userSteps";

/** Adds two coffees and a fried rice to the order, which cost Rp 97.700. */
async function orderDishes(page: Page): Promise<void> {
  await chooseOption(page, /^Favorites/);
  await page.getByRole("button", { name: "Es Kopi Susu", exact: true }).dblclick();
  await page.getByRole("button", { name: "Nasi Goreng Kampung", exact: true }).click();
}

test("a bill is paid in cash and by QRIS, and Back doesn't open it again", async ({
  page,
  backend,
}) => {
  await bindBrowser(page, backend);
  await openTill(page, backend);
  await orderDishes(page);
  await chooseOrderTable(page, "A3");
  await tapButton(page, /^Pay \|/);

  await chooseOption(page, /^Other amount/);
  await page.getByLabel("Custom amount payment").fill("50000");
  await tapButton(page, "+ Add");
  await chooseOption(page, "Online Payment");
  await chooseOption(page, "QRIS");
  await tapButton(page, /^Pay .*47.700/);
  const paid = page.getByRole("heading", { name: "Payment Successful" });
  await tapUntil(page.getByRole("button", { name: /^Check/ }), paid.first());
  await page.goBack();
  await expect(page.getByRole("button", { name: "Open menu" })).toBeVisible();
  await expect(page.getByText("Payment Method")).toHaveCount(0);

  await pushQueue(page);
  const sold = () => backend.merchant.orders.filter(({ source }) => source === "POS");
  await expect
    .poll(sold)
    .toMatchObject([{ paymentStatus: "PAID", total: 97_700, tableNumber: "A3" }]);
});

test("a partly paid bill survives a restart, and only its rest is due", async ({
  page,
  backend,
}) => {
  showDetailsBeforePayment(backend);
  await bindBrowser(page, backend);
  await openTill(page, backend);
  await orderDishes(page);
  await tapButton(page, /^Pay \|/);
  await tapButton(page, /^Bill Preview/);
  await page.context().setOffline(true);
  await chooseOption(page, /^Even/);
  await chooseOption(page, "÷2");
  await page.getByRole("button", { name: "Pay ›" }).first().click();
  await chooseOption(page, /^Exact amount Rp 48.900/);
  await tapButton(page, /^Pay Rp/);
  await expect(page.getByText("Payment Successful").first()).toBeVisible();
  await page.context().setOffline(false);

  // The reload ends the session. The unsent sale can only be sent after the next sign-in.
  await page.reload();
  await signInOnPage(page, backend, "bima");
  await tapButton(page, "+ New Transaction");
  await tapButton(page, "Saved");
  await tapButton(page, "Load");
  await tapButton(page, "Pay | Rp 48.800 ›");
  await tapButton(page, "Pay | Rp 48.800 ›");
  await expect(page.getByRole("radio", { name: "Exact amount Rp 48.800" })).toBeVisible();
});

test("a small tablet shows all parts of the payment screen, and the whole change", async ({
  page,
  backend,
}) => {
  await page.setViewportSize({ width: 960, height: 600 });
  await bindBrowser(page, backend);
  await openTill(page, backend);
  await orderDishes(page);
  await openPayment(page);
  await expect(page.getByRole("radio", { name: /^Rp/ }).last()).toBeInViewport({ ratio: 1 });
  await chooseOption(page, "Non-Cash");
  await expect(page.getByLabel(/approval code/)).toBeInViewport({ ratio: 1 });

  await chooseOption(page, /^Cash/);
  await chooseOption(page, /^Other amount/);
  await page.getByLabel("Custom amount payment").fill("2000000");
  await tapButton(page, /^Pay Rp/);
  const change = page.getByLabel(/^Change Rp/).getByText("1.902.300");
  await expect(change).toBeVisible();
  await expect.poll(() => change.evaluate((line) => line.scrollWidth - line.clientWidth)).toBe(0);
});
