/** What people do in many tests, as they do it on the screen. */

import { expect, type Locator, type Page } from "@playwright/test";
import type { DemoBackend } from "../../demo/backend";

/** The first button with this name. */
export const press = (page: Page, name: string | RegExp) =>
  page.getByRole("button", { name }).first().click();

export const choose = (page: Page, name: string | RegExp) =>
  page.getByRole("radio", { name }).click();

/** A tablet's card and a phone's button of a dish, which has been ordered already or not. */
export const dish = (page: Page, name: string) =>
  page.getByRole("button", { name: new RegExp(`^${name}(, Add Menu| \\+)?$`) }).first();

/** Makes the fresh device a terminal of the first branch, its first one unless another is named. */
export async function bindDevice(page: Page, backend: DemoBackend, code?: string) {
  const place = await fillTerminalPin(page, backend, code);
  await expect(page.getByRole("textbox", { name: "Username or email" })).toBeVisible();
  return place;
}

/** From the branches to the terminal's PIN. Another device may have the terminal. */
export async function fillTerminalPin(page: Page, backend: DemoBackend, code?: string) {
  const [branch] = backend.merchant.branches;
  const terminal = branch?.terminals.find((each) => !code || each.code === code);
  if (!branch || !terminal) throw new Error("The merchant has no terminal.");
  await page.goto("/");
  await page.getByRole("radio", { name: branch.name }).click();
  await page.getByRole("button", { name: "Select Branch" }).click();
  await page.getByRole("button", { name: terminal.code }).click();
  await page.getByRole("textbox", { name: "Terminal PIN" }).fill(terminal.pin);
  await page.getByRole("button", { name: "Terminal PIN", exact: true }).click();
  return { branch, terminal };
}

export async function signIn(...details: Parameters<typeof enter>): Promise<void> {
  await enter(...details);
  await expect(details[0].getByRole("button", { name: "Open menu" })).toBeVisible();
}

/** Signs in where no menu is to be seen, as on the screens for guests. */
export async function enter(
  page: Page,
  backend: DemoBackend,
  username: string,
  password?: string,
): Promise<void> {
  const member = staff(backend, username);
  const name = page.getByRole("textbox", { name: "Username or email" });
  // The remembered name may arrive in the middle of it.
  await expect(async () => {
    await name.fill(username);
    await expect(name).toHaveValue(username, { timeout: 100 });
  }).toPass();
  await page.getByRole("textbox", { name: "Password" }).fill(password ?? member.password);
  await page.getByRole("button", { name: "Sign In", exact: true }).click();
  await page.getByRole("textbox", { name: "Staff PIN" }).fill(member.pin);
  await page.getByRole("button", { name: "Sign In", exact: true }).last().click();
}

/** For a button that may not be ready at the first press: presses it until it has led there. */
export async function pressUntil(button: Locator, there: Locator): Promise<void> {
  await expect(async () => {
    if (await button.isVisible()) await button.click({ timeout: 500 });
    await expect(there).toBeVisible({ timeout: 500 });
  }).toPass();
}

/** From the dashboard to the shift, which only those can open who are at work. */
export async function clockIn(page: Page, backend: DemoBackend, username = "bima"): Promise<void> {
  await page.getByRole("button", { name: /^Attendance/ }).click();
  const button = page.getByRole("button", { name: "Clock In ›" });
  await expect(button).toBeVisible();
  await page.keyboard.type(staff(backend, username).pin);
  await button.click();
  const float = page.getByRole("textbox", { name: "Opening Float" });
  // The button stands where "Clock In" was, and ignores a press that comes too soon.
  await pressUntil(page.getByRole("button", { name: "Continue to Shift ›" }), float);
}

/** Signs a cashier in, who clocks in and opens the shift. Leaves them at the cashier screen. */
export async function openTill(page: Page, backend: DemoBackend, username = "bima"): Promise<void> {
  await signIn(page, backend, username);
  await clockIn(page, backend, username);
  await page.getByRole("textbox", { name: "Opening Float" }).fill("300000");
  await page.getByRole("button", { name: /^Open Shift ·/ }).click();
  await allowAsOwner(page, backend);
  // The sign-in's data are still being stored.
  await page.getByRole("button", { name: "Saved" }).waitFor();
}

/** Opens a shift, or closes it. */
export async function allowAsOwner(page: Page, backend: DemoBackend): Promise<void> {
  // On a busy machine the dialog is seen before it takes what is typed.
  await page.getByRole("textbox", { name: "Supervisor/Owner PIN" }).focus();
  await page.keyboard.type(staff(backend, "ratna").pin);
  await page.keyboard.press("Enter");
}

/** Opens one of the drawer menu's screens. */
export async function openFromMenu(page: Page, name: string): Promise<void> {
  await page.getByRole("button", { name: "Open menu" }).click();
  await page.getByRole("menuitem", { name, exact: true }).click();
}

/** The tablets of the first branch show an order's details before its payment, as the other branch's do. */
export function payFromDetails({ merchant }: DemoBackend): void {
  for (const { posConfig } of merchant.branches) {
    posConfig.posBehaviorSettings.posPayImmediately = false;
  }
}

/** Gives the order that is rung up a table. */
export async function seat(page: Page, table: string): Promise<void> {
  await press(page, /^(Transaction Mode|DINE IN|Dine In)$/);
  await choose(page, "DINE IN");
  await choose(page, table);
  await press(page, /^Add Menu$/);
}

/** From the order to its payment. */
export async function openPayment(page: Page): Promise<void> {
  const pay = page.getByRole("button", { name: /^Pay \|/ }).first();
  await pressUntil(pay, page.getByRole("radio", { name: /^Exact amount/ }));
}

export async function payInCash(page: Page): Promise<void> {
  await openPayment(page);
  await choose(page, /^Exact amount/);
  await press(page, /^Pay Rp/);
}

export const seePaid = (page: Page) =>
  expect(page.getByRole("heading", { name: "Payment Successful" }).first()).toBeVisible();

/** A supervisor allows that something is taken back. */
export async function approveVoid(
  page: Page,
  { id, pin }: { id: string; pin: string },
): Promise<void> {
  const approver = page.getByLabel("Supervisor ID (numeric)");
  await expect(approver).toBeFocused();
  await approver.fill(id);
  await page.getByLabel("Supervisor PIN").fill(pin);
  await press(page, "Approve");
}

/** Sets up the first printer, which prints a test. */
export async function addPrinter(page: Page): Promise<void> {
  await openFromMenu(page, "Settings");
  await press(page, /^Printer Connections/);
  await page.getByPlaceholder(/^Station name/).fill("Kasir");
  await page.getByRole("radio", { name: "LAN" }).first().click();
  await press(page, "Add Station");
  await press(page, "Test Print");
}

/** Sends what the merchant hasn't heard of yet. */
export async function push(page: Page): Promise<void> {
  await openFromMenu(page, "Settings");
  await press(page, /^Sync/);
  await press(page, /^Push/);
}

/** Back from there to where the menu is. */
export async function leaveSync(page: Page): Promise<void> {
  await page.goBack();
  await page.goBack();
  await expect(page.getByRole("button", { name: "Open menu" })).toBeVisible();
}

/** Waits until the backend has answered all that a sign-in asks in the background. */
export async function settle({ requests }: DemoBackend): Promise<void> {
  let seen = 0;
  const isQuiet = () => {
    const before = seen;
    seen = requests.length;
    const paths = requests.map(({ path }) => path);
    // It ends with the tables, after the lists that a new device pulls.
    const isWhole =
      paths.lastIndexOf("main/get-table") >
      Math.max(
        paths.findLastIndex((path) => path.endsWith("pin-verify")),
        paths.lastIndexOf("v1/pull/get-menu-online"),
      );
    return isWhole && seen === before && requests.every(({ status }) => status !== undefined);
  };
  await expect.poll(isQuiet, { intervals: [250] }).toBe(true);
}

export async function signOut(page: Page): Promise<void> {
  await page.getByRole("button", { name: "Open menu" }).click();
  await page.getByRole("dialog").getByRole("button", { name: "Log out" }).click();
}

export function staff(backend: DemoBackend, username: string) {
  const member = backend.merchant.staff.find((each) => each.username === username);
  if (!member) throw new Error(`Nobody is called ${username}.`);
  return member;
}
