import type { Page } from "@playwright/test";
import type { DemoBackend } from "../../demo/backend";
import { printedTextsOf } from "../../demo/paper";
import { expect, test } from "./device";
import { addPrinter, bindBrowser, openTill, payInCash, tapButton, tapUntil } from "./userSteps";

const PRINTER = "192.168.1.50:9100";

const button = (page: Page, name: string | RegExp) => page.getByRole("button", { name }).first();

async function sellCoffee(page: Page): Promise<void> {
  await page.getByRole("radio", { name: /^Favorites/ }).click();
  await tapButton(page, "Es Kopi Susu");
  await payInCash(page);
}

/** The lines of each printed document, oldest first. */
const printedLines = ({ printers }: DemoBackend) =>
  printers.papers.map(({ parts }) => printedTextsOf(parts));

test("a receipt is printed as soon as the first printer is added", async ({ page, backend }) => {
  await bindBrowser(page, backend);
  await openTill(page, backend);
  await sellCoffee(page);
  const message = page.getByText(/^No printer connected/);
  await tapUntil(button(page, "Print Receipt"), message);
  await tapButton(page, "Close");
  await page.getByRole("button", { name: "Back" }).last().click();
  await addPrinter(page);
  await expect(page.getByText(/^Kasir test print sent/)).toBeVisible();
  await expect.poll(() => printedLines(backend)).toHaveLength(2);
  const [tested, receipt] = printedLines(backend);
  expect(tested?.join("\n")).toContain("TEST PRINT - Kasir");
  expect(receipt?.join("\n")).toMatch(/1x Es Kopi Susu +Rp 24\.000/);
});

test("receipts are printed once each when a printer is on again", async ({ page, backend }) => {
  const [branch] = backend.merchant.branches;
  if (branch) branch.posConfig.posBehaviorSettings.autoPrintOnPaymentConfirm = true;
  await bindBrowser(page, backend);
  await openTill(page, backend);
  await addPrinter(page);
  await expect.poll(() => printedLines(backend)).toHaveLength(1);
  backend.printers.turnOff(PRINTER);
  await page.goBack();
  await expect(button(page, /^Printer Connections/)).toBeVisible();
  await page.goBack();
  for (const isOn of [false, false, true]) {
    if (isOn) backend.printers.turnOn(PRINTER);
    await sellCoffee(page);
    if (!isOn) await tapButton(page, "Close");
    await tapButton(page, "+ New Transaction");
  }
  await expect.poll(() => printedLines(backend)).toHaveLength(4);
  const numbers = printedLines(backend).map(
    (lines) => lines.join("").match(/TRX-[\w-]+?-\d{8}-\d{4}/)?.[0],
  );
  expect(new Set(numbers).size).toBe(4);
});
