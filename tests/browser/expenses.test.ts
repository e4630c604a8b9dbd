import { expect, test } from "./device";
import {
  bindBrowser,
  enterOwnerPin,
  findStaffMember,
  openFromMenu,
  openTill,
  pushQueue,
  signInOnPage,
  signOut,
  tapButton,
} from "./userSteps";

test("expenses and petty cash are booked once, with their approvals", async ({ page, backend }) => {
  const owner = findStaffMember(backend, "ratna");
  await bindBrowser(page, backend);
  // Without the backend, only users who have signed in on this device can approve.
  await signInOnPage(page, backend, "ratna");
  await signOut(page);
  await openTill(page, backend);

  const approve = async () => {
    await tapButton(page, "Approve Transaction");
    await enterOwnerPin(page, backend);
    const state = page.getByText("Approved", { exact: true }).filter({ visible: true });
    await expect(state).toBeVisible();
  };

  await openFromMenu(page, "Expenses");
  await tapButton(page, "+ Add");
  await page.getByRole("textbox", { name: /^Expense name/ }).fill("Gas");
  await page.getByRole("textbox", { name: /^Amount/ }).fill("45000");
  const chooser = page.waitForEvent("filechooser");
  await tapButton(page, "Take Photo");
  const slip = await page.screenshot({ type: "jpeg", quality: 30 });
  await (await chooser).setFiles({ name: "slip.jpg", mimeType: "image/jpeg", buffer: slip });
  await expect(page.getByRole("button", { name: "Change Photo" })).toBeVisible();
  backend.answerNext("POST api/v1/terminals/{id}/expenses", { drop: "after" });
  await tapButton(page, "Save Expense");
  await expect(page.getByText("Gas", { exact: true })).toBeVisible();
  await approve();

  await page.context().setOffline(true);
  await openFromMenu(page, "Petty Cash");
  await tapButton(page, /Record Petty Cash/);
  await page.getByRole("textbox", { name: /^Amount/ }).fill("25000");
  await page.getByRole("textbox", { name: /^Description/ }).fill("Ice cubes");
  await tapButton(page, /^Save/);
  await tapButton(page, "Petty Cash Detail");
  await approve();

  await page.context().setOffline(false);
  await tapButton(page, "Back to List");
  // The answer to the first expense was lost, so its photo is still queued. This push sends the
  // photo.
  await openFromMenu(page, "Expenses");
  await pushQueue(page);
  await expect(page.getByRole("heading", { name: "Offline Queue (0 pending)" })).toBeVisible();
  const { expenses, approvals } = backend.merchant.floor;
  expect([...approvals.values()].map(({ approvedBy }) => approvedBy)).toEqual([owner.id, owner.id]);
  expect(expenses).toMatchObject([
    { note: "Gas", amount: -45_000, photoUrl: expect.stringContaining("http") },
    { note: "Ice cubes", amount: -25_000 },
  ]);
});
