import type { Page } from "@playwright/test";
import type { DemoBackend } from "../../demo/backend";
import { expect, test } from "./device";

test("a shop's day of signing in: bound, online, offline, taken over, given up", async ({
  page,
  context,
  backend,
}) => {
  const [branch] = backend.merchant.branches;
  const terminal = branch?.terminals[0];
  await page.goto("/");
  await page.getByRole("radio", { name: branch?.name }).click();
  await page.getByRole("button", { name: "Select Branch" }).click();
  await page.getByRole("button", { name: terminal?.code }).click();
  await page.getByRole("textbox", { name: "Terminal PIN" }).fill(terminal?.pin ?? "");
  await page.getByRole("button", { name: "Terminal PIN", exact: true }).click();

  // The owner first, so that the device knows whose PIN may give it up later.
  await signIn(page, backend, "ratna");
  await signOut(page);
  await signIn(page, backend, "bima");
  await signOut(page);

  await context.route("**/api/**", (route) => route.abort());
  await signIn(page, backend, "bima", "any four letters");
  await signOut(page);
  await context.unroute("**/api/**");

  await signIn(page, backend, "bima");
  const notice = page.getByRole("dialog", { name: "was replaced by another login" });
  // The live channels are still opening.
  await expect(async () => {
    backend.signIn("bima", { terminalId: terminal?.id });
    backend.takeOver(terminal?.code ?? "");
    await expect(notice).toBeVisible({ timeout: 200 });
  }).toPass();
  await notice.getByRole("button", { name: "Close" }).click();

  await page.getByRole("textbox", { name: "Username or email" }).fill("bima");
  await page.getByRole("textbox", { name: "Password" }).fill("wrong");
  await page.getByRole("button", { name: "Sign In", exact: true }).click();
  await page.getByRole("button", { name: "Re-claim terminal" }).click();
  await page.getByRole("button", { name: "Exit branch" }).click();
  await page.getByPlaceholder("6 digits").fill(staff(backend, "ratna").pin);
  await page.getByRole("button", { name: "Exit branch" }).last().click();
  await page.getByRole("button", { name: "Exit branch" }).last().click();
  await expect(page.getByText(terminal?.code ?? "")).toHaveCount(0);
  await expect(page.getByRole("button", { name: "Select Branch" })).toBeEnabled();
});

async function signIn(page: Page, backend: DemoBackend, username: string, password?: string) {
  const member = staff(backend, username);
  await page.getByRole("textbox", { name: "Username or email" }).fill(username);
  await page.getByRole("textbox", { name: "Password" }).fill(password ?? member.password);
  await page.getByRole("button", { name: "Sign In", exact: true }).click();
  await page.getByRole("textbox", { name: "Staff PIN" }).fill(member.pin);
  await page.getByRole("button", { name: "Sign In", exact: true }).last().click();
  await expect(page.getByRole("heading", { name: "Dashboard" })).toBeVisible();
}

async function signOut(page: Page) {
  await page.getByRole("button", { name: "Log out" }).click();
}

function staff(backend: DemoBackend, username: string) {
  const member = backend.merchant.staff.find((each) => each.username === username);
  if (!member) throw new Error(`Nobody is called ${username}.`);
  return member;
}
