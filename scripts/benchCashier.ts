/** Measures how much slower the cashier screen is with a long menu. */

import type { Browser, Page } from "@playwright/test";
import type { Merchant } from "../demo/merchant";
import { closeShop, compareShops, openBenchShop } from "./benchShop";

const LARGE = { dishes: 2000, lines: 60 };
const SMALL = { dishes: 20, lines: 0 };

/** Replaces the menu with this number of dishes, all in one category. */
const withDishes =
  (dishes: number) =>
  ({ catalogue }: Merchant): void => {
    const [first] = catalogue.items;
    if (!first) throw new Error("The merchant sells nothing.");
    catalogue.items = Array.from({ length: dishes }, (_, n) => ({
      ...first,
      id: 1000 + n,
      name: `Dish ${n + 1}`,
      stockQty: null,
    }));
  };

/** Scrolls down the menu and adds one piece of each of the first `lines` dishes to the order. */
async function addDishes(page: Page, lines: number): Promise<void> {
  await page.getByRole("button", { name: "Dish 1", exact: true }).hover();
  for (let next = 1; next <= lines; next += 1) {
    const dish = page.getByRole("button", { name: `Dish ${next}`, exact: true });
    while ((await dish.count()) === 0) await page.mouse.wheel(0, 500);
    await dish.dispatchEvent("click");
  }
}

/** The milliseconds that five taps on a dish take, including the new layout. */
function timeTaps(page: Page): Promise<number> {
  return page.evaluate(async () => {
    const dishes = document.querySelectorAll<HTMLElement>('[aria-label^="Dish "]');
    const dish = [...dishes].find(({ ariaLabel }) => /^Dish \d+$/.test(ariaLabel ?? ""));
    const begun = performance.now();
    for (let tap = 0; tap < 5; tap += 1) {
      dish?.click();
      await Promise.resolve();
      document.body.getBoundingClientRect();
    }
    return performance.now() - begun;
  });
}

/** The milliseconds from a tap on "+ New Transaction" until the dishes are shown. */
async function timeOpening(page: Page): Promise<number> {
  await page.goBack();
  await page.getByRole("button", { name: "+ New Transaction" }).waitFor();
  return page.evaluate(async () => {
    const buttons = [...document.querySelectorAll<HTMLElement>('[role="button"]')];
    const begun = performance.now();
    buttons.find(({ textContent }) => textContent === "+ New Transaction")?.click();
    while (!document.querySelector('[aria-label="Dish 1"]'))
      await new Promise(requestAnimationFrame);
    return performance.now() - begun;
  });
}

export async function measureCashier(browser: Browser): Promise<{ tap: number; opening: number }> {
  const large = await openBenchShop(browser, withDishes(LARGE.dishes));
  const small = await openBenchShop(browser, withDishes(SMALL.dishes));
  const opening = await compareShops(large, small, timeOpening);
  await addDishes(large.page, LARGE.lines);
  const tap = await compareShops(large, small, timeTaps);
  await Promise.all([large, small].map(closeShop));
  return { tap, opening };
}
