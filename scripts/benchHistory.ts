/** Measures how much slower the sales history opens on a device that has stored sales for years. */

import type { Browser, Page } from "@playwright/test";
import { waitForBackend } from "../tests/browser/userSteps";
import { type BenchShop, closeShop, compareShops, openBenchShop } from "./benchShop";

const LARGE = 100_000;
const SMALL = 300;

/**
 * The SQL that stores `count` sales: a hundred a day up to now, with two dishes each. The journal
 * is off, because writing takes minutes with it.
 */
const salesSql = (count: number) => `
  PRAGMA journal_mode = OFF;
  CREATE TEMP TABLE sold AS WITH RECURSIVE sold(n) AS
    (SELECT 0 UNION ALL SELECT n + 1 FROM sold WHERE n < ${count - 1})
    SELECT printf('TRX-%06d', n) AS salesNum,
      strftime('%Y-%m-%dT%H:%M:%fZ', 'now', (-864 * n) || ' seconds') AS at FROM sold;
  INSERT INTO tr_saleshead
    (salesNum, client_id, branchId, salesDate, grandTotal, paidAmount, paymentMethod, status)
    SELECT salesNum, salesNum, 'B001', at, 48000, 48000, 'Tunai', 'paid' FROM sold;
  INSERT INTO tr_salesmenu (id, salesNum, menuName, qty, price)
    SELECT salesNum || dish, salesNum, dish, 1, 24000
    FROM sold, (SELECT 'Es Kopi Susu' AS dish UNION SELECT 'Roti Bakar');
  INSERT INTO tr_salespayment (id, salesNum, paymentMethod, amount, createdAt)
    SELECT salesNum, salesNum, 'Tunai', 48000, at FROM sold;
  PRAGMA journal_mode = WAL`;

/**
 * Opens a till with stored sales. They are written directly into its database, because a new device
 * pulls only the latest ones.
 */
async function openTillWithSales(browser: Browser, count: number): Promise<BenchShop> {
  const shop = await openBenchShop(browser, ({ books }) => {
    books.sales = [];
  });
  await waitForBackend(shop.backend);
  await shop.page.evaluate(async (sql) => {
    // Uses the app's own connection, because the SQLite module opens each file only once.
    const database = new globalThis.expo.modules.SQLiteModule.NativeDatabase("./mervado.db", {});
    await database.initAsync();
    await database.execAsync(sql);
  }, salesSql(count));
  return shop;
}

/** The milliseconds from the tap in the menu until the newest sale is listed. */
async function timeHistory(page: Page): Promise<number> {
  await page.getByRole("button", { name: "Open menu" }).click();
  await page.getByRole("menuitem", { name: "Sales History" }).waitFor();
  const elapsed = await page.evaluate(async () => {
    const begun = performance.now();
    document.querySelector<HTMLElement>('[aria-label="Sales History"]')?.click();
    while (!document.body.textContent?.includes("TRX-000000"))
      await new Promise(requestAnimationFrame);
    document.body.getBoundingClientRect();
    return performance.now() - begun;
  });
  await page.goBack();
  await page.getByRole("button", { name: "Saved" }).waitFor();
  return elapsed;
}

export async function measureHistory(browser: Browser): Promise<number> {
  const large = await openTillWithSales(browser, LARGE);
  const small = await openTillWithSales(browser, SMALL);
  const ratio = await compareShops(large, small, timeHistory);
  await Promise.all([large, small].map(closeShop));
  return ratio;
}
