/** Steps that many browser tests share, done on the screen as a user does them. */

import { expect, type Locator, type Page } from "@playwright/test";
import type { DemoBackend } from "../../demo/backend";

/** Taps the first button with this name. */
export const tapButton = (page: Page, name: string | RegExp) =>
  page.getByRole("button", { name }).first().click();

export const chooseOption = (page: Page, name: string | RegExp) =>
  page.getByRole("radio", { name }).click();

/**
 * The button of a dish, on a tablet or a phone. It is found whether or not the dish is in the
 * order.
 */
export const dishButton = (page: Page, name: string) =>
  page.getByRole("button", { name: new RegExp(`^${name}(, Add Menu| \\+)?$`) }).first();

/**
 * Binds the new device to a terminal of the first branch. `code`: the terminal's code; without it,
 * the first terminal is used.
 */
export async function bindBrowser(page: Page, backend: DemoBackend, code?: string) {
  const branchTerminal = await fillTerminalPin(page, backend, code);
  await expect(page.getByRole("textbox", { name: "Username or email" })).toBeVisible();
  return branchTerminal;
}

/**
 * Chooses the branch and the terminal, and enters the terminal's PIN. Doesn't wait for the result,
 * because another device may use the terminal.
 */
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

export async function signInOnPage(
  ...details: Parameters<typeof signInWithoutMenu>
): Promise<void> {
  await signInWithoutMenu(...details);
  await expect(details[0].getByRole("button", { name: "Open menu" })).toBeVisible();
}

/**
 * Signs in, but doesn't wait for the menu. For screens without one, such as the customer display.
 */
export async function signInWithoutMenu(
  page: Page,
  backend: DemoBackend,
  username: string,
  password?: string,
): Promise<void> {
  const member = findStaffMember(backend, username);
  const name = page.getByRole("textbox", { name: "Username or email" });
  // The remembered name may be filled in while the test types.
  await expect(async () => {
    await name.fill(username);
    await expect(name).toHaveValue(username, { timeout: 100 });
  }).toPass();
  await page.getByRole("textbox", { name: "Password" }).fill(password ?? member.password);
  await page.getByRole("button", { name: "Sign In", exact: true }).click();
  await page.getByRole("textbox", { name: "Staff PIN" }).fill(member.pin);
  await page.getByRole("button", { name: "Sign In", exact: true }).last().click();
}

/** Taps the button until `expected` is visible. For a button that may ignore the first tap. */
export async function tapUntil(button: Locator, expected: Locator): Promise<void> {
  await expect(async () => {
    if (await button.isVisible()) await button.click({ timeout: 500 });
    await expect(expected).toBeVisible({ timeout: 500 });
  }).toPass();
}

/**
 * Clocks in from the dashboard, and goes on to the shift screen. Only users who have clocked in can
 * open a shift.
 */
export async function clockIn(page: Page, backend: DemoBackend, username = "bima"): Promise<void> {
  await page.getByRole("button", { name: /^Attendance/ }).click();
  await typePin(page, findStaffMember(backend, username).pin);
  await page.getByRole("button", { name: "Clock In ›" }).click();
  const float = page.getByRole("textbox", { name: "Opening Float" });
  // This button appears where "Clock In" was, and ignores a tap that comes too soon.
  await tapUntil(page.getByRole("button", { name: "Continue to Shift ›" }), float);
}

/** Signs in a cashier, clocks them in and opens the shift. Ends on the cashier screen. */
export async function openTill(page: Page, backend: DemoBackend, username = "bima"): Promise<void> {
  await signInOnPage(page, backend, username);
  await clockIn(page, backend, username);
  await page.getByRole("textbox", { name: "Opening Float" }).fill("300000");
  await page.getByRole("button", { name: /^Open Shift ·/ }).click();
  await enterOwnerPin(page, backend);
  // Waits longer than `expect` does: on a busy machine, the till is still storing the data that it
  // has pulled at the sign-in.
  await page.getByRole("button", { name: "Saved" }).waitFor();
}

/** Types a PIN on the attendance screen, or in a dialog that asks for one. */
export async function typePin(page: Page, pin: string): Promise<void> {
  // On a busy machine, the field is visible before it has the focus.
  await page.getByRole("textbox", { name: /PIN$/ }).last().focus();
  await page.keyboard.type(pin);
}

/** Approves something with the owner's PIN, such as the opening or closing of a shift. */
export async function enterOwnerPin(page: Page, backend: DemoBackend): Promise<void> {
  await typePin(page, findStaffMember(backend, "ratna").pin);
  await page.keyboard.press("Enter");
}

/** Opens a screen from the drawer menu. */
export async function openFromMenu(page: Page, name: string): Promise<void> {
  await page.getByRole("button", { name: "Open menu" }).click();
  await page.getByRole("menuitem", { name, exact: true }).click();
}

/**
 * Makes the tills show an order's details before its payment. Call it before they sign in. Without
 * this call, tills of the first branch skip that screen.
 */
export function showDetailsBeforePayment({ merchant }: DemoBackend): void {
  for (const { posConfig } of merchant.branches) {
    posConfig.posBehaviorSettings.posPayImmediately = false;
  }
}

/** Chooses a table for the order on the cashier screen. */
export async function chooseOrderTable(page: Page, table: string): Promise<void> {
  await tapButton(page, /^(Transaction Mode|DINE IN|Dine In)$/);
  await chooseOption(page, "DINE IN");
  await chooseOption(page, table);
  await tapButton(page, /^Add Menu$/);
}

/** Goes from the order to its payment screen. */
export async function openPayment(page: Page): Promise<void> {
  const pay = page.getByRole("button", { name: /^Pay \|/ }).first();
  await tapUntil(pay, page.getByRole("radio", { name: /^Exact amount/ }));
}

export async function payInCash(page: Page): Promise<void> {
  await openPayment(page);
  await chooseOption(page, /^Exact amount/);
  await tapButton(page, /^Pay Rp/);
}

export const expectPaid = (page: Page) =>
  expect(page.getByRole("heading", { name: "Payment Successful" }).first()).toBeVisible();

/** Approves a void as a supervisor, with their number and PIN. */
export async function approveVoid(
  page: Page,
  { id, pin }: { id: string; pin: string },
): Promise<void> {
  const approver = page.getByLabel("Supervisor ID (numeric)");
  await expect(approver).toBeFocused();
  await approver.fill(id);
  await page.getByLabel("Supervisor PIN").fill(pin);
  await tapButton(page, "Approve");
}

/** Adds the first printer, and prints a test on it. */
export async function addPrinter(page: Page): Promise<void> {
  await openFromMenu(page, "Settings");
  await tapButton(page, /^Printer Connections/);
  await page.getByPlaceholder(/^Station name/).fill("Kasir");
  await page.getByRole("radio", { name: "LAN" }).first().click();
  await tapButton(page, "Add Station");
  await tapButton(page, "Test Print");
}

/** Opens the sync screen and sends the queue. */
export async function pushQueue(page: Page): Promise<void> {
  await openFromMenu(page, "Settings");
  await tapButton(page, /^Sync/);
  await tapButton(page, /^Push/);
}

/** Goes back from the sync screen to a screen with the menu. */
export async function leaveSync(page: Page): Promise<void> {
  await page.goBack();
  await page.goBack();
  await expect(page.getByRole("button", { name: "Open menu" })).toBeVisible();
}

/**
 * Waits until the backend has answered all requests that follow a sign-in. Times out if the backend
 * has cut a connection before, because such a request never gets an answer.
 */
export async function waitForBackend({ requests }: DemoBackend): Promise<void> {
  let seen = 0;
  const isQuiet = () => {
    const before = seen;
    seen = requests.length;
    const paths = requests.map(({ path }) => path);
    // The last of these requests is for the tables. On a new device, it follows the pull of all
    // lists.
    const hasAllRequests =
      paths.lastIndexOf("main/get-table") >
      Math.max(
        paths.findLastIndex((path) => path.endsWith("pin-verify")),
        paths.lastIndexOf("v1/pull/get-menu-online"),
      );
    return (
      hasAllRequests && seen === before && requests.every(({ status }) => status !== undefined)
    );
  };
  await expect.poll(isQuiet, { intervals: [250] }).toBe(true);
}

export async function signOut(page: Page): Promise<void> {
  await page.getByRole("button", { name: "Open menu" }).click();
  await page.getByRole("dialog").getByRole("button", { name: "Log out" }).click();
}

export function findStaffMember(backend: DemoBackend, username: string) {
  const member = backend.merchant.staff.find((each) => each.username === username);
  if (!member) throw new Error(`Nobody is called ${username}.`);
  return member;
}
