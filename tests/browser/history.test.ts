import type { Page } from "@playwright/test";
import { expect, test } from "./device";
import { bindDevice, openFromMenu, openTill, staff } from "./people";

const press = (page: Page, name: string | RegExp) =>
  page.getByRole("button", { name }).first().click();

async function push(page: Page): Promise<void> {
  await openFromMenu(page, "Settings");
  await press(page, "Sync");
  await press(page, /^Push/);
}

test("a sale that was voided without a network reaches the merchant with the owner's PIN", async ({
  page,
  backend,
}) => {
  await bindDevice(page, backend);
  // She may void, and has signed in here: so she can approve without the backend.
  await openTill(page, backend, "sekar");
  await page.getByRole("radio", { name: /^Favorites/ }).click();
  await press(page, "Es Kopi Susu");
  await press(page, /^Pay \|/);
  await press(page, /^Pay \|/);
  await page.getByRole("radio", { name: /^Exact amount/ }).click();
  await press(page, /^Pay Rp/);
  await expect(page.getByRole("heading", { name: "Payment Successful" }).first()).toBeVisible();
  await page.goBack();
  await push(page);
  const order = () => backend.merchant.orders.find(({ source }) => source === "POS");
  await expect.poll(() => order()?.paymentStatus).toBe("PAID");

  await page.context().setOffline(true);
  await page.goBack();
  await page.goBack();
  await openFromMenu(page, "Sales History");
  await page.getByRole("button", { name: "Void", exact: true }).click();
  await page.getByRole("textbox", { name: /Void reason/ }).fill("Entered twice");
  await press(page, "Yes, Void");
  const sekar = staff(backend, "sekar");
  const approver = page.getByLabel("Supervisor ID (numeric)");
  await expect(approver).toBeFocused();
  await approver.fill(sekar.id);
  await page.getByLabel("Supervisor PIN").fill(sekar.pin);
  await press(page, "Approve");
  await expect(page.getByText(/merchant has not heard of this void/)).toBeVisible();

  await page.context().setOffline(false);
  await page.getByRole("button", { name: "Void", exact: true }).click();
  await expect(page.getByRole("dialog")).toBeVisible();
  await page.keyboard.type(staff(backend, "ratna").pin);
  await page.keyboard.press("Enter");
  await expect.poll(() => order()?.paymentStatus).toBe("VOIDED");
  await expect(page.getByText(/merchant has not/)).toBeHidden();
});
