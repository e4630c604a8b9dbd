import { expect, test } from "./device";
import {
  bindBrowser,
  chooseOption,
  expectPaid,
  openFromMenu,
  openTill,
  pushQueue,
  showDetailsBeforePayment,
  tapButton,
  tapUntil,
} from "./userSteps";

test("a member tops up in the middle of a payment, and pays its rest with the deposit", async ({
  page,
  backend,
}) => {
  showDetailsBeforePayment(backend);
  await bindBrowser(page, backend);
  await openTill(page, backend);
  await chooseOption(page, /^Favorites/);
  await page.getByRole("button", { name: "Es Kopi Susu", exact: true }).dblclick();
  await page.getByRole("button", { name: "Nasi Goreng Kampung", exact: true }).click();
  await tapButton(page, /^Pay \|/);
  await tapButton(page, /^Bill Preview/);
  await chooseOption(page, /^Even/);
  await chooseOption(page, "÷2");
  await page.getByRole("button", { name: "Pay ›" }).first().click();

  await chooseOption(page, /^Other amount/);
  await page.getByLabel("Custom amount payment").fill("10000");
  await tapButton(page, "+ Add");
  await chooseOption(page, "Deposit");
  await tapButton(page, /Find/);
  await page.getByRole("textbox", { name: "Search member" }).fill("dewi");
  await chooseOption(page, /Dewi Anggraini/);
  await tapButton(page, "Deposit / Top Up");
  await tapButton(page, /^Full Top Up Form/);
  await chooseOption(page, /^50.000/);
  await tapButton(page, /^Pay and Top Up/);
  await page.getByRole("dialog").getByRole("button", { name: "Yes, Top Up" }).click();
  await tapButton(page, "Back to Member");
  await tapButton(page, "Apply Member");
  await tapButton(page, /^Deduct|^Pay .*38.900/);
  await expectPaid(page);
  const newOrder = page.getByRole("button", { name: "New Order" });
  await tapUntil(newOrder, page.getByRole("button", { name: "Saved" }));
  await pushQueue(page);
  const dewi = () => backend.merchant.customers.find(({ id }) => id === 101);
  await expect.poll(() => dewi()?.depositBalance).toBe(200_000 - 38_900);
  await expect
    .poll(() => backend.merchant.orders.filter(({ source }) => source === "POS"))
    .toHaveLength(1);
});

test("a promotion needs a minimum amount, and a typed voucher lowers the bill too", async ({
  page,
  backend,
}) => {
  await bindBrowser(page, backend);
  await openTill(page, backend);
  const expectAmountDue = (amount: string) =>
    expect(page.getByRole("button", { name: `Pay | Rp ${amount}` })).toBeVisible();
  await chooseOption(page, /^Favorites/);
  await tapButton(page, "Es Kopi Susu");
  await tapButton(page, "Promo");
  await tapButton(page, /^Use .*NGOPI25/);
  await expect(page.getByText("Spending Rp 24.000 has not reached Rp 50.000")).toBeVisible();
  await page.goBack();
  await tapButton(page, "Nasi Goreng Kampung");
  await expectAmountDue("72.500");
  await tapButton(page, "Promo");
  await tapButton(page, /^Use .*NGOPI25/);
  await expectAmountDue("54.300");
  // Another voucher replaces the first one, and its discount is as high as without the first.
  for (const chosen of ["NGOPI25", "ULTAH50"]) {
    await tapButton(page, chosen);
    await tapButton(page, /^Use .*ULTAH50/);
    await expectAmountDue("20.000");
  }

  await tapButton(page, "Remove ULTAH50");
  await expectAmountDue("72.500");
  await openFromMenu(page, "Members");
  await tapButton(page, "Scan QR");
  await page.getByRole("textbox", { name: "Voucher" }).fill("teman15");
  await tapButton(page, "Check Code");
  await page.getByRole("button", { name: "Use", exact: true }).click();
  await expectAmountDue("56.700");
});
