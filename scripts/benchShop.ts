/**
 * Opens shops of different sizes for the benchmarks, and compares how long the same step takes in
 * both. The step is done in one shop and then in the other, on the same machine.
 */

import type { Browser, Page } from "@playwright/test";
import { type DemoBackend, startDemoBackend } from "../demo/backend";
import { newCustomer } from "../demo/customers";
import type { Merchant } from "../demo/merchant";
import { bindBrowser, openTill, signInOnPage, signOut } from "../tests/browser/userSteps";
import { getBuildFolder } from "./appBuild";

const ROUNDS = 15;

export type BenchShop = { page: Page; backend: DemoBackend };

/**
 * Starts a backend and a signed-in till. `prepare` changes the merchant's data before the till
 * pulls them.
 */
export async function openBenchShop(
  browser: Browser,
  prepare: (merchant: Merchant) => void,
): Promise<BenchShop> {
  const backend = await startDemoBackend({ staticDir: getBuildFolder("web") });
  prepare(backend.merchant);
  const viewport = { width: 1280, height: 800 };
  const context = await browser.newContext({ baseURL: backend.url, viewport });
  // Asks for 5,000 sales instead of the latest 200 that a new device pulls. The demo backend
  // ignores this limit, so the till gets only 200.
  await context.route("**/main/get-sales*", (route) => {
    const url = route.request().url().replace("limit=200", "limit=5000");
    return route.continue({ url });
  });
  const page = await context.newPage();
  await bindBrowser(page, backend);
  // The first sign-in pulls all lists. The dashboard shows its figures once they are stored.
  await signInOnPage(page, backend, "bima");
  await page.getByText(/transactions · avg/).waitFor();
  await signOut(page);
  await openTill(page, backend);
  return { page, backend };
}

/** Adds members whose names begin with Budi and Sari in turns. */
export function addMembers({ customers, branches }: Merchant, count: number): void {
  const branchId = branches[0]?.id ?? "";
  for (let n = 0; n < count; n += 1) {
    const name = `${n % 2 ? "Sari" : "Budi"} ${n}`;
    customers.push(newCustomer({ id: 10_000 + n, branchId, name, phone: `08${n}` }));
  }
}

export async function closeShop({ page, backend }: BenchShop): Promise<void> {
  await page.context().close();
  await backend.close();
}

/**
 * Returns how many times longer a step takes in the large shop: the median of several rounds.
 * `time` does the step and returns its milliseconds.
 */
export async function compareShops(
  large: BenchShop,
  small: BenchShop,
  time: (page: Page) => Promise<number>,
): Promise<number> {
  const ratios: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    const base = await time(small.page);
    ratios.push((await time(large.page)) / base);
  }
  return ratios.sort((a, b) => a - b)[Math.floor(ROUNDS / 2)] ?? Number.NaN;
}
