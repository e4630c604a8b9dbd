import type { Browser, Page } from "@playwright/test";
import { type DemoBackend, startDemoBackend } from "../demo/backend";
import { bindDevice, openTill } from "../tests/browser/people";
import { buildFolder } from "./appBuild";

/** How much slower the cashier screen is in a large shop, on the same machine in the same minute. */

const LARGE = { dishes: 2000, lines: 60 };
const SMALL = { dishes: 20, lines: 0 };
const ROUNDS = 15;

type Shop = { page: Page; backend: DemoBackend };

/** A till at work, with so many dishes in one category. */
async function openShop(browser: Browser, dishes: number): Promise<Shop> {
  const backend = await startDemoBackend({ staticDir: buildFolder("web") });
  const { catalogue } = backend.merchant;
  const [first] = catalogue.items;
  if (!first) throw new Error("The merchant sells nothing.");
  catalogue.items = Array.from({ length: dishes }, (_, n) => ({
    ...first,
    ...{ id: 1000 + n, name: `Dish ${n + 1}`, stockQty: null },
  }));
  const viewport = { width: 1280, height: 800 };
  const context = await browser.newContext({ baseURL: backend.url, viewport });
  const page = await context.newPage();
  await bindDevice(page, backend);
  await openTill(page, backend);
  return { page, backend };
}

/** Scrolls down the menu and orders one of each dish that comes. */
async function fillCart(page: Page, lines: number): Promise<void> {
  await page.getByRole("button", { name: "Dish 1", exact: true }).hover();
  for (let next = 1; next <= lines; next += 1) {
    const dish = page.getByRole("button", { name: `Dish ${next}`, exact: true });
    while ((await dish.count()) === 0) await page.mouse.wheel(0, 500);
    await dish.dispatchEvent("click");
  }
}

/** Five taps, in milliseconds, until all that they change is laid out. */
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

/** From the tap on a new order until its dishes are there. */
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
  const large = await openShop(browser, LARGE.dishes);
  const small = await openShop(browser, SMALL.dishes);
  const compare = async (time: (page: Page) => Promise<number>) => {
    const ratios: number[] = [];
    for (let round = 0; round < ROUNDS; round += 1) {
      const base = await time(small.page);
      ratios.push((await time(large.page)) / base);
    }
    return ratios.sort((a, b) => a - b)[Math.floor(ROUNDS / 2)] ?? Number.NaN;
  };
  const opening = await compare(timeOpening);
  await fillCart(large.page, LARGE.lines);
  const tap = await compare(timeTaps);
  for (const { page, backend } of [large, small]) {
    await page.context().close();
    await backend.close();
  }
  return { tap, opening };
}
