/** Measures how much slower a cash payment is in a shop with many members and sales. */

import type { Browser, Page } from "@playwright/test";
import type { Merchant } from "../demo/merchant";
import { newOrder } from "../demo/orders";
import { addMembers, closeShop, compareShops, openBenchShop } from "./benchShop";

const MEMBERS = 5000;
const SALES = 5000;

function addMembersAndSales(merchant: Merchant): void {
  addMembers(merchant, MEMBERS);
  const { orders, branches } = merchant;
  const branchId = branches[0]?.id ?? "";
  const paid = { method: "CASH_ON_COUNTER", amount: 24_000, tip: 0 };
  for (let n = 0; n < SALES; n += 1) {
    const createdAt = new Date(Date.now() - n * 60_000).toISOString();
    orders.push(
      newOrder({
        id: 100_000 + n,
        branchId,
        source: "POS",
        createdAt,
        orderNumber: `TRX-${n}`,
        clientId: `sale-${n}`,
        terminalCode: "KMGKSR1",
        status: "COMPLETED",
        paymentStatus: "PAID",
        payments: [{ ...paid, paidAt: createdAt }],
        items: [{ name: "Es Kopi Susu", quantity: 1, unitPrice: 24_000, notes: "" }],
      }),
    );
  }
}

/** The milliseconds from a tap on the pay button until the change is shown. */
async function timePayment(page: Page): Promise<number> {
  await page.getByRole("radio", { name: /^Favorites/ }).click();
  await page.getByRole("button", { name: "Es Kopi Susu", exact: true }).click();
  await page.getByRole("button", { name: /^Pay \|/ }).click();
  const exact = page.getByRole("radio", { name: /^Exact amount/ });
  const payButton = page.getByRole("button", { name: /^Pay Rp/ });
  await exact.click();
  await payButton.waitFor();
  const elapsed = await page.evaluate(async () => {
    const buttons = document.querySelectorAll<HTMLElement>('[role="button"]');
    const begun = performance.now();
    [...buttons].find(({ textContent }) => textContent?.startsWith("Pay Rp"))?.click();
    while (!document.body.textContent?.includes("New Order"))
      await new Promise(requestAnimationFrame);
    return performance.now() - begun;
  });
  const order = page.getByRole("button", { name: "Saved" });
  while (!(await order.isVisible())) {
    await page
      .getByRole("button", { name: "New Order" })
      .click({ timeout: 500 })
      .catch(() => {});
  }
  return elapsed;
}

export async function measurePayment(browser: Browser): Promise<number> {
  const large = await openBenchShop(browser, addMembersAndSales);
  const small = await openBenchShop(browser, ({ customers }) => {
    customers.length = 0;
  });
  const ratio = await compareShops(large, small, timePayment);
  await Promise.all([large, small].map(closeShop));
  return ratio;
}
