import type { Locator, Page } from "@playwright/test";
import { expect, test } from "./device";
import {
  bindBrowser,
  dishButton,
  enterOwnerPin,
  expectPaid,
  openFromMenu,
  openPayment,
  openTill,
  signInOnPage,
  tapButton,
  tapUntil,
} from "./userSteps";

/**
 * The tests control the app's clock, so that the time between two taps doesn't depend on the
 * machine.
 */
test.beforeEach(({ page }) => page.clock.install());

/**
 * Moves the page's clock forward by two seconds, and stops it. `page.clock.resume` starts it again.
 */
const stopClock = async (page: Page) =>
  page.clock.pauseAt(await page.evaluate(() => Date.now() + 2000));

/** Taps the same place twice, whatever the first tap has opened there. */
async function tapTwice(page: Page, button: Locator, pauseMs: number): Promise<void> {
  const box = await button.boundingBox();
  if (!box) throw new Error("It can't be seen.");
  const place = [box.x + box.width / 2, box.y + box.height / 2] as const;
  await stopClock(page);
  await page.mouse.click(...place);
  await page.clock.runFor(pauseMs);
  await page.mouse.click(...place);
  await page.clock.resume();
}

test("a second tap doesn't hit what has just appeared under the finger", async ({
  page,
  backend,
}) => {
  await bindBrowser(page, backend);
  await openTill(page, backend);
  const pay = page.getByRole("button", { name: /^Pay \| Rp/ });
  for (const [pauseMs, due] of [
    [100, "52.500"],
    [400, "105.000"],
  ] as const) {
    await tapButton(page, /^Custom/);
    await page.getByRole("textbox", { name: "Item Name" }).fill("Kue ulang tahun");
    await page.getByRole("textbox", { name: /Price/ }).fill("50000");
    await tapTwice(page, page.getByRole("button", { name: "Add to Order" }).first(), pauseMs);
    await expect(pay).toContainText(due);
  }

  // The next line of the order moves up to this place.
  await tapTwice(page, page.getByRole("button", { name: "Kue ulang tahun −" }).first(), 100);
  await expect(pay).toContainText("52.500");

  await page.goBack();
  await openFromMenu(page, "Recap Detail");
  await tapButton(page, /^Close Shift/);
  for (const name of ["3", "000", "000"]) {
    await page.getByRole("button", { name, exact: true }).click();
  }
  await page.getByRole("button", { name: "Close Shift", exact: true }).click();
  await tapTwice(page, page.getByRole("button", { name: "Continue" }), 250);
  await enterOwnerPin(page, backend);
  await expect(page.getByRole("heading", { name: "Open Shift" })).toBeVisible();
});

test("quick taps on a dish add more of it, even where its link has just appeared", async ({
  page,
  backend,
}) => {
  await bindBrowser(page, backend);
  await openTill(page, backend);
  const card = dishButton(page, "Bubur Ayam");
  const box = await card.boundingBox();
  if (!box) throw new Error("It can't be seen.");
  const edge = [box.x + 40, box.y + box.height - 18] as const;
  await stopClock(page);
  for (let n = 0; n < 3; n++) {
    await page.mouse.click(...edge);
    await page.clock.runFor(150);
  }
  await expect(card).toHaveText(/3$/);
  expect(await card.boundingBox()).toEqual(box);
  // The link takes taps only after a moment, when the user has seen it.
  await page.clock.runFor(800);
  await page.mouse.click(...edge);
  await page.clock.resume();
  await expect(page.getByRole("textbox", { name: /^Item note/ })).toBeVisible();
  await expect(card).toHaveText(/3$/);
});

test("a keypad counts both fingers if they overlap", async ({ page, backend }) => {
  await bindBrowser(page, backend);
  await signInOnPage(page, backend, "bima");
  await tapButton(page, /^Attendance/);
  const devTools = await page.context().newCDPSession(page);
  const touch = async (type: "touchStart" | "touchEnd", ...keys: string[]) => {
    const touchPoints = [];
    for (const name of keys) {
      const box = await page.getByRole("button", { name, exact: true }).boundingBox();
      if (!box) throw new Error("It can't be seen.");
      touchPoints.push({ id: Number(name), x: box.x + 30, y: box.y + 30 });
    }
    await devTools.send("Input.dispatchTouchEvent", { type, touchPoints });
  };
  await touch("touchStart", "1");
  await touch("touchStart", "1", "2");
  await touch("touchEnd", "1");
  await touch("touchEnd");
  await tapButton(page, "3");
  await expect(page.getByRole("textbox", { name: /PIN$/ })).toHaveValue("123");
});

test("choices and messages can be used with a keyboard", async ({ page, backend }) => {
  await bindBrowser(page, backend);
  await openTill(page, backend);
  await dishButton(page, "Bubur Ayam").click();
  await openPayment(page);
  const option = (name: RegExp) => page.getByRole("radio", { name });
  await option(/^Non-Cash/).focus();
  await page.keyboard.press("Space");
  await expect(option(/^Non-Cash/)).toBeChecked();
  await page.keyboard.press("ArrowLeft");
  await expect(option(/^Cash/)).toBeChecked();
  await option(/^Exact amount/).click();
  await tapButton(page, /^Pay Rp/);
  await expectPaid(page);
  const message = page.getByRole("dialog", { name: "Print Receipt" });
  // The button works only after the change has been visible for a moment.
  await tapUntil(page.getByRole("button", { name: "Print Receipt" }), message);
  await expect(message.getByRole("button", { name: "Close" })).toBeFocused();
  await page.keyboard.press("Enter");
  await expect(message).toBeHidden();
});
