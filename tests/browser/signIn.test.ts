import { expect, test } from "./device";
import { bindBrowser, findStaffMember, signInOnPage, signOut, waitForBackend } from "./userSteps";

test("a device signs in online and offline, is taken over, and leaves its branch", async ({
  page,
  context,
  backend,
}) => {
  const { terminal } = await bindBrowser(page, backend);

  // The owner signs in first, so that the device can check her PIN later, when it leaves the
  // branch.
  await signInOnPage(page, backend, "ratna");
  await signOut(page);
  await signInOnPage(page, backend, "bima");
  await signOut(page);

  await context.route("**/api/**", (route) => route.abort());
  await signInOnPage(page, backend, "bima", "any four letters");
  await signOut(page);
  await context.unroute("**/api/**");

  await signInOnPage(page, backend, "bima");
  // Waits for all requests. One that comes after the takeover would end the session before the
  // message is shown.
  await waitForBackend(backend);
  const notice = page.getByRole("dialog", { name: "was replaced by another login" });
  // The websockets may still be connecting, so the takeover is repeated until the message arrives.
  await expect(async () => {
    backend.signIn("bima", { terminalId: terminal.id });
    backend.takeOver(terminal.code);
    await expect(notice).toBeVisible({ timeout: 200 });
  }).toPass();
  await notice.getByRole("button", { name: "Close" }).click();

  await page.getByRole("textbox", { name: "Username or email" }).fill("bima");
  await page.getByRole("textbox", { name: "Password" }).fill("wrong");
  await page.getByRole("button", { name: "Sign In", exact: true }).click();
  await page.getByRole("button", { name: "Re-claim terminal" }).click();
  await page.getByRole("button", { name: "Exit branch" }).click();
  await page.getByPlaceholder("6 digits").fill(findStaffMember(backend, "ratna").pin);
  await page.getByRole("button", { name: "Exit branch" }).last().click();
  await page.getByRole("button", { name: "Exit branch" }).last().click();
  await expect(page.getByText(terminal.code)).toHaveCount(0);
  await expect(page.getByRole("button", { name: "Select Branch" })).toBeEnabled();
});

test("after a reload, the app asks for the sign-in at once, not in the middle of an order", async ({
  page,
  backend,
}) => {
  await bindBrowser(page, backend);
  await signInOnPage(page, backend, "bima");
  await waitForBackend(backend);
  await page.reload();
  await expect(page.getByText(/^Your session has expired/)).toBeVisible();
  await signInOnPage(page, backend, "bima");
});
