import { expect, SIZES, test } from "./device";
import {
  bindBrowser,
  clockIn,
  enterOwnerPin,
  openFromMenu,
  signInOnPage,
  typePin,
} from "./userSteps";

for (const [name, size] of SIZES) {
  test(`on a ${name}, a cashier clocks in, opens a shift, counts the cash and closes it`, async ({
    page,
    backend,
  }) => {
    await page.setViewportSize(size);
    const { branch, terminal } = await bindBrowser(page, backend);

    await signInOnPage(page, backend, "bima");
    await clockIn(page, backend);
    await page.getByRole("textbox", { name: "Opening Float" }).fill("300000");
    await page.getByRole("button", { name: "Open Shift · Rp 300.000" }).click();
    await typePin(page, "123456");
    await page.keyboard.press("Enter");
    await expect(page.getByText(/^Authorization denied/).last()).toBeVisible();
    // The next digit starts a new PIN.
    await enterOwnerPin(page, backend);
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
    await enterOwnerPin(page, backend);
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
