import type { Page } from "@playwright/test";
import { expect, test } from "./device";
import {
  approveVoid,
  bindBrowser,
  expectPaid,
  findStaffMember,
  leaveSync,
  openFromMenu,
  openTill,
  payInCash,
  pushQueue,
  tapButton,
  tapUntil,
} from "./userSteps";

/** Sends the queue, and waits until the backend has the sale's payment. */
async function pushPayment(page: Page, isPaid: () => boolean): Promise<void> {
  await pushQueue(page);
  await expect.poll(isPaid).toBe(true);
  await leaveSync(page);
}

/** Enters the PIN that the backend needs to void a paid order. */
async function enterManagerPin(page: Page, pin: string): Promise<void> {
  const dialog = page.getByRole("dialog", { name: "Manager PIN" });
  await dialog.getByLabel("Supervisor PIN").fill(pin);
  await dialog.getByRole("button", { name: "Approve" }).click();
}

test("a sale that was voided offline is voided in the backend with the owner's PIN", async ({
  page,
  backend,
}) => {
  await bindBrowser(page, backend);
  // This user may void and has signed in on this device, so she can approve without the backend.
  await openTill(page, backend, "sekar");
  await page.getByRole("radio", { name: /^Favorites/ }).click();
  await tapButton(page, "Es Kopi Susu");
  await payInCash(page);
  await expectPaid(page);
  await page.goBack();
  const order = () => backend.merchant.orders.find(({ source }) => source === "POS");
  await pushPayment(page, () => order()?.paymentStatus === "PAID");

  await page.context().setOffline(true);
  await openFromMenu(page, "Sales History");
  await page.getByRole("button", { name: "Void", exact: true }).click();
  await page.getByRole("textbox", { name: /Void reason/ }).fill("Entered twice");
  await tapButton(page, "Yes, Void");
  await approveVoid(page, findStaffMember(backend, "sekar"));
  await expect(page.getByText(/merchant has not heard of this void/)).toBeVisible();

  await page.context().setOffline(false);
  await page.getByRole("button", { name: "Void", exact: true }).click();
  await enterManagerPin(page, findStaffMember(backend, "ratna").pin);
  await expect.poll(() => order()?.paymentStatus).toBe("VOIDED");
  await expect(page.getByText(/merchant has not/)).toBeHidden();
});

test("a sale that was voided in two steps leaves no cash in the shift", async ({
  page,
  backend,
}) => {
  const ratna = findStaffMember(backend, "ratna");
  await bindBrowser(page, backend);
  await openTill(page, backend);
  await page.getByRole("radio", { name: /^Favorites/ }).click();
  await tapButton(page, "Es Kopi Susu");
  await tapButton(page, "Nasi Goreng Kampung");
  await tapButton(page, "Promo");
  await tapButton(page, /^Use .*NGOPI25/);
  const tip = page.getByRole("radio", { name: "10%" });
  await tapUntil(page.getByRole("button", { name: "Pay | Rp 54.300" }).first(), tip);
  await tip.click();
  await page.getByRole("radio", { name: /^Exact amount/ }).click();
  await tapButton(page, /^Pay Rp/);
  await expectPaid(page);
  await page.goBack();
  const order = () => backend.merchant.orders.find(({ source }) => source === "POS");
  await pushPayment(page, () => order()?.paymentStatus === "PAID");

  await openFromMenu(page, "Sales History");
  await tapButton(page, /^Void per Item/);
  await tapButton(page, "Es Kopi Susu +");
  await tapButton(page, /^Yes, Void/);
  await approveVoid(page, ratna);
  await expect(page.getByText(/^Void recorded/)).toBeVisible();
  await expect.poll(() => order()?.refunds).toMatchObject([{ amount: 24_000 }]);
  await page.goBack();
  await tapButton(page, "Reprint");
  await expect(page.getByText(/^TOTAL/).locator("..")).toHaveText("TOTALRp 37.200");
  await page.goBack();

  await page.getByRole("button", { name: "Void", exact: true }).click();
  const reason = page.getByRole("textbox", { name: /Void reason/ });
  await reason.fill("The rest was cold too");
  await tapButton(page, "Yes, Void");
  // The field must be gone, or it would take the PIN that is typed next.
  await expect(reason).toHaveCount(0);
  await approveVoid(page, ratna);
  await expect.poll(() => order()?.paymentStatus).toBe("VOIDED");
  await openFromMenu(page, "Recap Detail");
  await tapButton(page, /^Close Shift/);
  await expect(page.getByText("Cash Sales", { exact: true }).locator("..")).toHaveText(
    "Cash SalesRp 0",
  );
});
