import { expect, SIZES, test } from "./device";
import { bindBrowser, clockIn, findStaffMember, openFromMenu, signInOnPage } from "./userSteps";

for (const [name, size] of SIZES) {
  test(`on a ${name}, a cashier clocks in, opens a shift, counts the cash and closes it`, async ({
    page,
    backend,
  }) => {
    await page.setViewportSize(size);
    const { branch, terminal } = await bindBrowser(page, backend);
    const owner = findStaffMember(backend, "ratna");
    // Can also be called after a wrong PIN: the next digit starts a new one.
    const approveAsOwner = async () => {
      await expect(page.getByRole("dialog", { name: "Supervisor/Owner PIN" })).toBeVisible();
      await page.keyboard.type(owner.pin);
      await page.keyboard.press("Enter");
    };

    await signInOnPage(page, backend, "bima");
    await clockIn(page, backend);
    await page.getByRole("textbox", { name: "Opening Float" }).fill("300000");
    await page.getByRole("button", { name: "Open Shift · Rp 300.000" }).click();
    await page.keyboard.type("123456");
    await page.keyboard.press("Enter");
    await expect(page.getByText(/^Authorization denied/).last()).toBeVisible();
    await approveAsOwner();
    await expect(page.getByRole("button", { name: "Saved" })).toBeVisible();

    await page.goBack();
    await openFromMenu(page, "Recap Detail");
    await page.getByRole("button", { name: /^Close Shift/ }).click();
    for (const key of ["2", "9", "5", "000"]) {
      await page.getByRole("button", { name: key, exact: true }).click();
    }
    await expect(page.getByText("Cash Short")).toBeVisible();
    await page.getByRole("button", { name: "Close Shift", exact: true }).click();
    await page.getByRole("button", { name: "Continue" }).click();
    await approveAsOwner();
    await expect(page.getByRole("heading", { name: "Open Shift" })).toBeVisible();

    const drawer = {
      branchId: branch.id,
      terminalId: terminal.id,
      status: "CLOSED",
      openingCash: 300_000,
      actualCash: 295_000,
    };
    await expect.poll(() => backend.merchant.cashRegister.sessions).toMatchObject([drawer]);
  });
}
