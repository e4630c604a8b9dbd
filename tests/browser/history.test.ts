import type { Page } from "@playwright/test";
import { expect, test } from "./device";
import {
  approveVoid,
  bindDevice,
  leaveSync,
  openFromMenu,
  openTill,
  payInCash,
  press,
  pressUntil,
  push,
  seePaid,
  staff,
} from "./people";

/** Sends the queue, and waits until the backend has the sale's payment. */
async function tellMerchant(page: Page, isPaid: () => boolean): Promise<void> {
  await push(page);
  await expect.poll(isPaid).toBe(true);
  await leaveSync(page);
}

/** Enters the PIN that the backend needs to void a paid order. */
async function enterManagerPin(page: Page, pin: string): Promise<void> {
  const dialog = page.getByRole("dialog", { name: "Manager PIN" });
  await dialog.getByLabel("Supervisor PIN").fill(pin);
  await dialog.getByRole("button", { name: "Approve" }).click();
}

test("a sale that was voided without a network reaches the merchant with the owner's PIN", async ({
  page,
  backend,
}) => {
  await bindDevice(page, backend);
  // This user may void and has signed in on this device, so she can approve without the backend.
  await openTill(page, backend, "sekar");
  await page.getByRole("radio", { name: /^Favorites/ }).click();
  await press(page, "Es Kopi Susu");
  await payInCash(page);
  await seePaid(page);
  await page.goBack();
  const order = () => backend.merchant.orders.find(({ source }) => source === "POS");
  await tellMerchant(page, () => order()?.paymentStatus === "PAID");

  await page.context().setOffline(true);
  await openFromMenu(page, "Sales History");
  await page.getByRole("button", { name: "Void", exact: true }).click();
  await page.getByRole("textbox", { name: /Void reason/ }).fill("Entered twice");
  await press(page, "Yes, Void");
  await approveVoid(page, staff(backend, "sekar"));
  await expect(page.getByText(/merchant has not heard of this void/)).toBeVisible();

  await page.context().setOffline(false);
  await page.getByRole("button", { name: "Void", exact: true }).click();
  await enterManagerPin(page, staff(backend, "ratna").pin);
  await expect.poll(() => order()?.paymentStatus).toBe("VOIDED");
  await expect(page.getByText(/merchant has not/)).toBeHidden();
});

test("a sale that was voided in two steps leaves no cash in the shift", async ({
  page,
  backend,
}) => {
  const ratna = staff(backend, "ratna");
  await bindDevice(page, backend);
  await openTill(page, backend);
  await page.getByRole("radio", { name: /^Favorites/ }).click();
  await press(page, "Es Kopi Susu");
  await press(page, "Nasi Goreng Kampung");
  await press(page, "Promo");
  await press(page, /^Use .*NGOPI25/);
  const tip = page.getByRole("radio", { name: "10%" });
  await pressUntil(page.getByRole("button", { name: "Pay | Rp 54.300" }).first(), tip);
  await tip.click();
  await page.getByRole("radio", { name: /^Exact amount/ }).click();
  await press(page, /^Pay Rp/);
  await seePaid(page);
  await page.goBack();
  const order = () => backend.merchant.orders.find(({ source }) => source === "POS");
  await tellMerchant(page, () => order()?.paymentStatus === "PAID");

  await openFromMenu(page, "Sales History");
  await press(page, /^Void per Item/);
  await press(page, "Es Kopi Susu +");
  await press(page, /^Yes, Void/);
  await approveVoid(page, ratna);
  await expect(page.getByText(/^Void recorded/)).toBeVisible();
  await expect.poll(() => order()?.refunds).toMatchObject([{ amount: 24_000 }]);
  await page.goBack();
  await press(page, "Reprint");
  await expect(page.getByText(/^TOTAL/).locator("..")).toHaveText("TOTALRp 37.200");
  await page.goBack();

  await page.getByRole("button", { name: "Void", exact: true }).click();
  const reason = page.getByRole("textbox", { name: /Void reason/ });
  await reason.fill("The rest was cold too");
  await press(page, "Yes, Void");
  // The field must be gone, or it would take the PIN that is typed next.
  await expect(reason).toHaveCount(0);
  await approveVoid(page, ratna);
  await expect.poll(() => order()?.paymentStatus).toBe("VOIDED");
  await openFromMenu(page, "Recap Detail");
  await press(page, /^Close Shift/);
  await expect(page.getByText("Cash Sales", { exact: true }).locator("..")).toHaveText(
    "Cash SalesRp 0",
  );
});
