/** Measures how much slower the search for a member is in a shop with many members. */

import type { Browser, Page } from "@playwright/test";
import { openFromMenu, waitForBackend } from "../tests/browser/userSteps";
import { addMembers, type BenchShop, closeShop, compareShops, openBenchShop } from "./benchShop";

const LARGE = 5000;
const SMALL = 50;

async function openMembers(browser: Browser, count: number): Promise<BenchShop> {
  const shop = await openBenchShop(browser, (merchant) => {
    merchant.customers.length = 0;
    addMembers(merchant, count);
  });
  await openFromMenu(shop.page, "Members");
  await shop.page.getByText(`${count} registered members`).first().waitFor();
  await waitForBackend(shop.backend);
  return shop;
}

/** The milliseconds from typing a letter until only the members with that letter are listed. */
async function timeMemberSearch(page: Page): Promise<number> {
  await page.getByRole("textbox", { name: "Search member" }).focus();
  const elapsed = await page.evaluate(async () => {
    const rows = document.querySelector('[role="radiogroup"]');
    const begun = performance.now();
    document.execCommand("insertText", false, "s");
    while (rows?.textContent?.includes("Budi")) await new Promise(requestAnimationFrame);
    document.body.getBoundingClientRect();
    return performance.now() - begun;
  });
  await page.keyboard.press("Backspace");
  await page.getByRole("radio", { name: /Budi/ }).first().waitFor();
  return elapsed;
}

export async function measureMembers(browser: Browser): Promise<number> {
  const large = await openMembers(browser, LARGE);
  const small = await openMembers(browser, SMALL);
  const ratio = await compareShops(large, small, timeMemberSearch);
  await Promise.all([large, small].map(closeShop));
  return ratio;
}
