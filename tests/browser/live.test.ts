import type { Browser, Page } from "@playwright/test";
import type { DemoBackend } from "../../demo/backend";
import { expect, test } from "./device";
import {
  bindBrowser,
  chooseOption,
  dishButton,
  expectPaid,
  fillTerminalPin,
  openTill,
  payInCash,
  signInOnPage,
  signInWithoutMenu,
  tapButton,
  waitForBackend,
} from "./userSteps";

/** Opens a device of the branch, with a clock that the test can move forward. */
async function openDevice(browser: Browser, backend: DemoBackend, code: string): Promise<Page> {
  const viewport = { width: 1280, height: 800 };
  const page = await (await browser.newContext({ baseURL: backend.url, viewport })).newPage();
  await page.clock.install();
  await bindBrowser(page, backend, code);
  return page;
}

async function setFault(backend: DemoBackend, name: "none" | "unreachable"): Promise<void> {
  await fetch(`${backend.url}/demo/trouble`, { method: "POST", body: JSON.stringify({ name }) });
}

const ticket = (page: Page, name: RegExp) => page.getByRole("button", { name });

test("kitchen, customer display and queue board reconnect by themselves after an hour's outage", async ({
  backend,
  browser,
}) => {
  test.slow();
  const [till, kitchen, display, board] = await Promise.all([
    openDevice(browser, backend, "KMGKSR1"),
    openDevice(browser, backend, "KMGDPR1"),
    openDevice(browser, backend, "KMGVIEW1"),
    openDevice(browser, backend, "KMGANT1"),
  ]);
  await Promise.all([
    openTill(till, backend),
    signInOnPage(kitchen, backend, "sekar"),
    signInWithoutMenu(display, backend, "ratna"),
    signInWithoutMenu(board, backend, "ratna"),
  ]);
  const otherDevices = [kitchen, display, board];

  await chooseOption(till, /^Favorites/);
  await dishButton(till, "Es Kopi Susu").click();
  await expect(display.getByText("Es Kopi Susu")).toBeVisible();
  await expect(display.getByText("25.200").first()).toBeVisible();
  await payInCash(till);
  await expectPaid(till);
  await expect(display.getByText("Payment Successful")).toBeVisible();
  await display.clock.runFor("00:20");
  await expect(display.getByText(/^Welcome/)).toBeVisible();
  await expect(ticket(kitchen, /^0001/)).toBeVisible();
  await expect(board.getByText("0001")).toBeVisible();

  await setFault(backend, "unreachable");
  await Promise.all(otherDevices.map((page) => page.clock.runFor("01:00")));
  for (const page of otherDevices) await expect(page.getByText(/^Offline, ?waiting/)).toBeVisible();
  await expect(ticket(kitchen, /^0001/)).toBeVisible();

  await tapButton(till, "New Order");
  await chooseOption(till, /^Favorites/);
  await dishButton(till, "Es Teh").click();
  await payInCash(till);
  await expectPaid(till);
  await Promise.all([till, ...otherDevices].map((page) => page.clock.fastForward("59:00")));

  await setFault(backend, "none");
  const readClock = () => kitchen.evaluate(() => Date.now());
  const recoveredAt = await readClock();
  // The devices retry by their own clock, but answers arrive in real time. So the clock is moved in
  // steps until all is there.
  await expect(async () => {
    await Promise.all([till, ...otherDevices].map((page) => page.clock.runFor("00:10")));
    const soon = { timeout: 3000 };
    await expect(ticket(kitchen, /^0002/)).toHaveCount(1, soon);
    await expect(board.getByText("0002")).toHaveCount(1, soon);
    for (const page of otherDevices)
      await expect(page.getByText(/^Offline, ?waiting/)).toBeHidden(soon);
  }).toPass();
  // Two minutes, and one more for a slow machine. The till's regular push would come after five.
  expect((await readClock()) - recoveredAt).toBeLessThan(180_000);
  await expect(ticket(kitchen, /^00/)).toHaveText([/^0002/, /^0001/]);

  // An unchanged order stays on the customer display after a short outage.
  await tapButton(till, "New Order");
  await chooseOption(till, /^Favorites/);
  await dishButton(till, "Es Teh").click();
  await till.clock.runFor("00:01");
  await expect(display.getByText("Es Teh")).toBeVisible();
  await setFault(backend, "unreachable");
  await till.clock.runFor("01:00");
  await setFault(backend, "none");
  for (let step = 0; step < 18; step += 1) {
    await Promise.all([till, display].map((page) => page.clock.runFor("00:10")));
    await till.waitForTimeout(50);
  }
  await expect(display.getByText("Es Teh")).toBeVisible();
});

test("a takeover signs out only the old till, and its customer display follows the new one", async ({
  backend,
  browser,
}) => {
  test.slow();
  const [till, kitchen, display] = await Promise.all([
    openDevice(browser, backend, "KMGKSR1"),
    openDevice(browser, backend, "KMGDPR1"),
    openDevice(browser, backend, "KMGVIEW1"),
  ]);
  await Promise.all([
    openTill(till, backend),
    signInOnPage(kitchen, backend, "bima"),
    signInWithoutMenu(display, backend, "bima"),
  ]);
  await waitForBackend(backend);

  const newTill = await (await browser.newContext({ baseURL: backend.url })).newPage();
  await fillTerminalPin(newTill, backend, "KMGKSR1");
  await tapButton(newTill, "Re-claim terminal");
  await expect(till.getByRole("dialog", { name: /replaced by another login/ })).toBeVisible();
  await openTill(newTill, backend, "sekar");

  await chooseOption(newTill, /^Favorites/);
  await dishButton(newTill, "Es Teh").click();
  await expect(display.getByText("Es Teh")).toBeVisible();
  await expect(kitchen.getByRole("button", { name: "Open menu" })).toBeVisible();
});
