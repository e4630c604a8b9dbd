import type { DemoBackend } from "../../demo/backend";
import { expect, test } from "./device";
import {
  bindBrowser,
  chooseOption,
  clockIn,
  dishButton,
  expectPaid,
  findStaffMember,
  leaveSync,
  openFromMenu,
  openTill,
  payInCash,
  signInOnPage,
  signInWithoutMenu,
  signOut,
  tapButton,
  tapUntil,
  typePin,
} from "./userSteps";

async function setFault(backend: DemoBackend, name: string): Promise<void> {
  await fetch(`${backend.url}/demo/trouble`, { method: "POST", body: JSON.stringify({ name }) });
}

const tillSalesOf = ({ merchant }: DemoBackend) =>
  merchant.orders.filter(({ source }) => source === "POS");

test("after a sign-in without the backend, the user signs in again once it is back, and all sales are sent", async ({
  page,
  backend,
}) => {
  test.slow();
  await bindBrowser(page, backend, "KMGKSR1");
  await signInOnPage(page, backend, "bima");
  await openFromMenu(page, "Settings");
  await tapButton(page, /^Sync/);
  await tapButton(page, "Pull Now");
  await expect(page.getByText(/^Pull done/)).toBeVisible();
  await leaveSync(page);
  await signOut(page);
  await setFault(backend, "unreachable");

  await signInOnPage(page, backend, "bima");
  const { pin } = findStaffMember(backend, "bima");
  await clockIn(page, backend);
  await page.getByRole("textbox", { name: "Opening Float" }).fill("300000");
  await tapButton(page, /^Open Shift ·/);
  await typePin(page, pin);
  await page.keyboard.press("Enter");
  await chooseOption(page, /^Favorites/);
  await dishButton(page, "Es Kopi Susu").click();
  await payInCash(page);
  await expectPaid(page);
  const menu = page.getByRole("radio", { name: /^Favorites/ });
  await tapUntil(page.getByRole("button", { name: "New Order" }).first(), menu);
  await chooseOption(page, /^Favorites/);
  await dishButton(page, "Es Teh").click();

  await setFault(backend, "none");
  const isRefused = () => backend.requests.some(({ status }) => status === 401);
  await expect.poll(isRefused, { timeout: 45_000 }).toBe(true);
  // The app doesn't ask for the sign-in while an order is on the cashier screen.
  await page.getByRole("button", { name: "Save", exact: true }).click();
  await expect(page.getByText(/^The network is back/)).toBeVisible({ timeout: 45_000 });
  await expect(page.getByText(/^Sales waiting for the server: 1/)).toBeVisible();
  await signInWithoutMenu(page, backend, "bima");
  await expect.poll(() => tillSalesOf(backend)).toMatchObject([{ paymentStatus: "PAID" }]);
  const saved = page.getByRole("button", { name: "Saved" });
  await tapUntil(page.getByRole("button", { name: "+ New Transaction" }), saved);
  await saved.click();
  await expect(page.getByText(/1 item · Rp/)).toBeVisible();
});

test("sales are sent within a minute after the backend has recovered from errors", async ({
  page,
  backend,
}) => {
  test.slow();
  await bindBrowser(page, backend, "KMGKSR1");
  await openTill(page, backend);
  await setFault(backend, "broken");
  await chooseOption(page, /^Favorites/);
  await dishButton(page, "Es Teh").click();
  await payInCash(page);
  await expectPaid(page);
  const isTried = () => backend.requests.some(({ path }) => path.endsWith("orders/pos"));
  await expect.poll(isTried).toBe(true);

  await setFault(backend, "none");
  const sold = () => tillSalesOf(backend);
  await expect.poll(sold, { timeout: 60_000 }).toMatchObject([{ paymentStatus: "PAID" }]);
});

test("a till whose data the browser has deleted says so, and starts with new data", async ({
  page,
  backend,
  context,
}) => {
  await bindBrowser(page, backend);
  await openTill(page, backend);
  await dishButton(page, "Bubur Ayam").click();
  const browser = await context.newCDPSession(page);
  const storageTypes = "file_systems";
  await browser.send("Storage.clearDataForOrigin", { origin: backend.url, storageTypes });
  const notice = page.getByRole("heading", { name: "The till's data on this device is damaged" });
  const pay = page.getByRole("button", { name: /^Pay \|/ }).first();
  // The message appears when the app next reads its data. The payment screen may open before the
  // data are gone.
  await expect(async () => {
    if (await pay.isVisible()) await pay.click({ timeout: 500 });
    else if (!(await notice.isVisible())) await page.goBack();
    await expect(notice).toBeVisible({ timeout: 500 });
  }).toPass();
  await tapButton(page, "Begin with new data");
  await page.getByRole("dialog").getByRole("button", { name: "Begin with new data" }).click();
  await expect(notice).toBeHidden();
  await expect(page.getByRole("textbox", { name: "Username or email" })).toBeVisible();
});
