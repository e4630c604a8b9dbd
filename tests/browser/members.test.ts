import { expect, test } from "./device";
import {
  bindDevice,
  choose,
  openFromMenu,
  openTill,
  payFromDetails,
  press,
  pressUntil,
  push,
  seePaid,
} from "./people";

test("a member pays in and pays the rest of a half, without losing the payment", async ({
  page,
  backend,
}) => {
  payFromDetails(backend);
  await bindDevice(page, backend);
  await openTill(page, backend);
  await choose(page, /^Favorites/);
  await page.getByRole("button", { name: "Es Kopi Susu", exact: true }).dblclick();
  await page.getByRole("button", { name: "Nasi Goreng Kampung", exact: true }).click();
  await press(page, /^Pay \|/);
  await press(page, /^Bill Preview/);
  await choose(page, /^Even/);
  await choose(page, "÷2");
  await page.getByRole("button", { name: "Pay ›" }).first().click();

  await choose(page, /^Other amount/);
  await page.getByLabel("Custom amount payment").fill("10000");
  await press(page, "+ Add");
  await choose(page, "Deposit");
  await press(page, /Find/);
  await page.getByRole("textbox", { name: "Search member" }).fill("dewi");
  await choose(page, /Dewi Anggraini/);
  await press(page, "Deposit / Top Up");
  await press(page, /^Full Top Up Form/);
  await choose(page, /^50.000/);
  await press(page, /^Pay and Top Up/);
  await page.getByRole("dialog").getByRole("button", { name: "Yes, Top Up" }).click();
  await press(page, "Back to Member");
  await press(page, "Apply Member");
  await press(page, /^Deduct|^Pay .*38.900/);
  await seePaid(page);
  const newOrder = page.getByRole("button", { name: "New Order" });
  await pressUntil(newOrder, page.getByRole("button", { name: "Saved" }));
  await push(page);
  const dewi = () => backend.merchant.customers.find(({ id }) => id === 101);
  await expect.poll(() => dewi()?.depositBalance).toBe(200_000 - 38_900);
  await expect
    .poll(() => backend.merchant.orders.filter(({ source }) => source === "POS"))
    .toHaveLength(1);
});

test("a promotion waits for a larger cart, which a typed voucher lowers as well", async ({
  page,
  backend,
}) => {
  await bindDevice(page, backend);
  await openTill(page, backend);
  const toPay = (amount: string) =>
    expect(page.getByRole("button", { name: `Pay | Rp ${amount}` })).toBeVisible();
  await choose(page, /^Favorites/);
  await press(page, "Es Kopi Susu");
  await press(page, "Promo");
  await press(page, /^Use .*NGOPI25/);
  await expect(page.getByText("Spending Rp 24.000 has not reached Rp 50.000")).toBeVisible();
  await page.goBack();
  await press(page, "Nasi Goreng Kampung");
  await toPay("72.500");
  await press(page, "Promo");
  await press(page, /^Use .*NGOPI25/);
  await toPay("54.300");
  // Another voucher replaces the first one, and its discount is as high as without the first.
  for (const chosen of ["NGOPI25", "ULTAH50"]) {
    await press(page, chosen);
    await press(page, /^Use .*ULTAH50/);
    await toPay("20.000");
  }

  await press(page, "Remove ULTAH50");
  await toPay("72.500");
  await openFromMenu(page, "Members");
  await press(page, "Scan QR");
  await page.getByRole("textbox", { name: "Voucher" }).fill("teman15");
  await press(page, "Check Code");
  await page.getByRole("button", { name: "Use", exact: true }).click();
  await toPay("56.700");
});
