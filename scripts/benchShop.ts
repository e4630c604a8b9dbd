/** Shops of different sizes, on the same machine in the same minute. */

import type { Browser, Page } from "@playwright/test";
import { type DemoBackend, startDemoBackend } from "../demo/backend";
import { newCustomer } from "../demo/customers";
import type { Merchant } from "../demo/merchant";
import { bindDevice, openTill, signIn, signOut } from "../tests/browser/people";
import { buildFolder } from "./appBuild";

const ROUNDS = 15;

export type Shop = { page: Page; backend: DemoBackend };

/** A till at work. `prepare` comes before the device fetches anything. */
export async function openShop(
  browser: Browser,
  prepare: (merchant: Merchant) => void,
): Promise<Shop> {
  const backend = await startDemoBackend({ staticDir: buildFolder("web") });
  prepare(backend.merchant);
  const viewport = { width: 1280, height: 800 };
  const context = await browser.newContext({ baseURL: backend.url, viewport });
  // A device fetches its latest 200 sales. One that has been at work for months has sold more.
  await context.route("**/main/get-sales*", (route) => {
    const url = route.request().url().replace("limit=200", "limit=5000");
    return route.continue({ url });
  });
  const page = await context.newPage();
  await bindDevice(page, backend);
  // The first sign-in fetches all that the shop has. Its figures stand there once that is stored.
  await signIn(page, backend, "bima");
  await page.getByText(/transactions · avg/).waitFor();
  await signOut(page);
  await openTill(page, backend);
  return { page, backend };
}

/** They are called Budi and Sari in turns. */
export function addMembers({ customers, branches }: Merchant, count: number): void {
  const branchId = branches[0]?.id ?? "";
  for (let n = 0; n < count; n += 1) {
    const name = `${n % 2 ? "Sari" : "Budi"} ${n}`;
    customers.push(newCustomer({ id: 10_000 + n, branchId, name, phone: `08${n}` }));
  }
}

export async function closeShop({ page, backend }: Shop): Promise<void> {
  await page.context().close();
  await backend.close();
}

/** How many times longer it takes in the large shop, as the median of some rounds. */
export async function compareShops(
  large: Shop,
  small: Shop,
  time: (page: Page) => Promise<number>,
): Promise<number> {
  const ratios: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    const base = await time(small.page);
    ratios.push((await time(large.page)) / base);
  }
  return ratios.sort((a, b) => a - b)[Math.floor(ROUNDS / 2)] ?? Number.NaN;
}
