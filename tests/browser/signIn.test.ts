import { expect, test } from "./device";
import { bindDevice, findStaffMember, signIn, signOut, waitForBackend } from "./userSteps";

test("a shop's day of signing in: bound, online, offline, taken over, given up", async ({
  page,
  context,
  backend,
}) => {
  const { terminal } = await bindDevice(page, backend);

  // The owner signs in first, so that the device can check her PIN later, when it leaves the
  // branch.
  await signIn(page, backend, "ratna");
  await signOut(page);
  await signIn(page, backend, "bima");
  await signOut(page);

  await context.route("**/api/**", (route) => route.abort());
  await signIn(page, backend, "bima", "any four letters");
  await signOut(page);
  await context.unroute("**/api/**");

  await signIn(page, backend, "bima");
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

test("a page that is loaded anew asks for the sign-in at once, not in the middle of an order", async ({
  page,
  backend,
}) => {
  await bindDevice(page, backend);
  await signIn(page, backend, "bima");
  await waitForBackend(backend);
  await page.reload();
  await expect(page.getByText(/^Your session has expired/)).toBeVisible();
  await signIn(page, backend, "bima");
});
