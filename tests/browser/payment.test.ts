import type { Page } from "@playwright/test";
import { expect, test } from "./device";
import {
  bindDevice,
  choose,
  openPayment,
  openTill,
  payFromDetails,
  press,
  pressUntil,
  push,
  seat,
  signIn,
} from "./people";

/** Adds two coffees and a fried rice to the order, which cost Rp 97.700. */
async function order(page: Page): Promise<void> {
  await choose(page, /^Favorites/);
  await page.getByRole("button", { name: "Es Kopi Susu", exact: true }).dblclick();
  await page.getByRole("button", { name: "Nasi Goreng Kampung", exact: true }).click();
}

test("a table pays in cash and by QRIS, and nothing leads back to its bill", async ({
  page,
  backend,
}) => {
  await bindDevice(page, backend);
  await openTill(page, backend);
  await order(page);
  await seat(page, "A3");
  await press(page, /^Pay \|/);

  await choose(page, /^Other amount/);
  await page.getByLabel("Custom amount payment").fill("50000");
  await press(page, "+ Add");
  await choose(page, "Online Payment");
  await choose(page, "QRIS");
  await press(page, /^Pay .*47.700/);
  const paid = page.getByRole("heading", { name: "Payment Successful" });
  await pressUntil(page.getByRole("button", { name: /^Check/ }), paid.first());
  await page.goBack();
  await expect(page.getByRole("button", { name: "Open menu" })).toBeVisible();
  await expect(page.getByText("Payment Method")).toHaveCount(0);

  await push(page);
  const sold = () => backend.merchant.orders.filter(({ source }) => source === "POS");
  await expect
    .poll(sold)
    .toMatchObject([{ paymentStatus: "PAID", total: 97_700, tableNumber: "A3" }]);
});

test("a bill that was paid in part outlives the app, and only its rest is asked for", async ({
  page,
  backend,
}) => {
  payFromDetails(backend);
  await bindDevice(page, backend);
  await openTill(page, backend);
  await order(page);
  await press(page, /^Pay \|/);
  await press(page, /^Bill Preview/);
  await page.context().setOffline(true);
  await choose(page, /^Even/);
  await choose(page, "÷2");
  await page.getByRole("button", { name: "Pay ›" }).first().click();
  await choose(page, /^Exact amount Rp 48.900/);
  await press(page, /^Pay Rp/);
  await expect(page.getByText("Payment Successful").first()).toBeVisible();
  await page.context().setOffline(false);

  // The browser has lost the session, and the unsent sale can only be sent after a sign-in.
  await page.reload();
  await signIn(page, backend, "bima");
  await press(page, "+ New Transaction");
  await press(page, "Saved");
  await press(page, "Load");
  await press(page, "Pay | Rp 48.800 ›");
  await press(page, "Pay | Rp 48.800 ›");
  await expect(page.getByRole("radio", { name: "Exact amount Rp 48.800" })).toBeVisible();
});

test("a small tablet shows all that a payment asks for, and the whole change", async ({
  page,
  backend,
}) => {
  await page.setViewportSize({ width: 960, height: 600 });
  await bindDevice(page, backend);
  await openTill(page, backend);
  await order(page);
  await openPayment(page);
  await expect(page.getByRole("radio", { name: /^Rp/ }).last()).toBeInViewport({ ratio: 1 });
  await choose(page, "Non-Cash");
  await expect(page.getByLabel(/approval code/)).toBeInViewport({ ratio: 1 });

  await choose(page, /^Cash/);
  await choose(page, /^Other amount/);
  await page.getByLabel("Custom amount payment").fill("2000000");
  await press(page, /^Pay Rp/);
  const change = page.getByLabel(/^Change Rp/).getByText("1.902.300");
  await expect(change).toBeVisible();
  await expect.poll(() => change.evaluate((line) => line.scrollWidth - line.clientWidth)).toBe(0);
});
