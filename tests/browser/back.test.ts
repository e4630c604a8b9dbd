import { expect, test } from "./device";
import { bindBrowser, clockIn, openFromMenu, signInOnPage, tapButton } from "./userSteps";

test("the browser's Back closes a dialog, else the screen, and never leaves the page", async ({
  page,
  backend,
}) => {
  const addresses = new Set<string>();
  page.on("framenavigated", (frame) => addresses.add(frame.url()));
  await bindBrowser(page, backend);

  await page.getByRole("button", { name: "Forgot PIN?" }).click();
  const forgotPin = page.getByRole("heading", { name: "Forgot PIN", exact: true });
  await expect(forgotPin).toBeVisible();
  await page.goBack();
  await expect(forgotPin).toBeHidden();

  await signInOnPage(page, backend, "bima");
  await clockIn(page, backend);
  await openFromMenu(page, "Dashboard");
  await openFromMenu(page, "Shift");
  await page.getByRole("button", { name: "+100.000" }).click();
  await page.getByRole("button", { name: /^Open Shift · / }).click();
  const dialog = page.getByRole("dialog", { name: "Supervisor/Owner PIN" });
  await expect(dialog).toBeVisible();
  await page.goBack();
  await expect(dialog).toBeHidden();
  await expect(page.getByRole("heading", { name: "Open Shift" })).toBeVisible();
  await page.goBack();
  await expect(page.getByRole("button", { name: "+ New Transaction" })).toBeVisible();

  // Presses Back twice at once. The second press may arrive before the app has handled the first.
  await openFromMenu(page, "Settings");
  await tapButton(page, /^Help/);
  await expect(page.getByRole("heading", { name: "Help", exact: true })).toBeVisible();
  const readLayer = () => page.evaluate(() => Number(history.state));
  const layer = await readLayer();
  await page.goBack();
  await page.goBack();
  await expect(page.getByRole("button", { name: "+ New Transaction" })).toBeVisible();
  // The app must not add an entry to the browser's history here. Browsers skip entries that were
  // added without a tap, so their Back button would leave the page.
  expect(await readLayer()).toBe(layer - 2);

  expect([...addresses]).toEqual([`${backend.url}/`]);
});
