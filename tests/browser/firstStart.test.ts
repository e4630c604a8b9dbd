import { expect, SIZES, storeValue, test } from "./device";
import { bindBrowser, signInOnPage, tapUntil } from "./userSteps";

for (const [name, size] of SIZES) {
  test(`a fresh ${name} becomes a terminal of the chosen branch`, async ({ page, backend }) => {
    await page.setViewportSize(size);
    await page.goto("/");
    const [first, second] = backend.merchant.branches;
    const terminal = second?.terminals[0];
    await expect(page.getByRole("radio", { name: first?.name })).toBeChecked();
    await page.getByRole("radio", { name: second?.name }).click();
    await expect(page.getByRole("radio", { name: second?.name })).toBeChecked();
    await page.getByRole("button", { name: "Select Branch" }).click();
    await expect(page.getByRole("heading", { name: "Select Terminal" })).toBeVisible();
    expect(new URL(page.url()).search).toBe("");
    await page.getByRole("button", { name: "Back" }).click();
    await expect(page.getByRole("radio", { name: second?.name })).toBeChecked();
    await page.getByRole("button", { name: "Select Branch" }).click();
    await page.getByRole("button", { name: terminal?.code }).click();
    await page.getByRole("textbox", { name: "Terminal PIN" }).fill(terminal?.pin ?? "");
    await page.getByRole("button", { name: "Terminal PIN", exact: true }).click();
    await expect(page.getByText(`${second?.name} · Terminal ${terminal?.code}`)).toBeVisible();
  });
}

test("the chosen language is still there after a restart", async ({ page }) => {
  await page.goto("/");
  await expect(page.getByRole("heading", { name: "Select Branch" })).toBeVisible();
  await storeValue(page, "tamboru.lang", "id");
  await page.reload();
  await expect(page.getByRole("heading", { name: "Pilih Cabang" })).toBeVisible();
  await expect(page.getByPlaceholder("Cari cabang...")).toBeVisible();
});

test("without the backend, the branch list shows an error, and loads when tried again", async ({
  page,
  backend,
}) => {
  backend.answerNext("GET api/v1/branches", { drop: "before" });
  await page.goto("/");
  await expect(page.getByText("Server connection required, connect first.")).toBeVisible();
  await expect(page.getByRole("button", { name: "Select Branch" })).toBeDisabled();
  await page.getByRole("button", { name: "Try again" }).click();
  await expect(page.getByRole("radio", { name: backend.merchant.branches[0]?.name })).toBeChecked();
});

test("a second tab says why it can't open, and opens once the first is closed", async ({
  page,
  context,
}) => {
  await page.goto("/");
  await expect(page.getByRole("heading", { name: "Select Branch" })).toBeVisible();
  const second = await context.newPage();
  await second.goto("/");
  const notice = second.getByRole("heading", { name: "Tamboru is open in another tab" });
  await expect(notice).toBeVisible();
  await second.getByRole("button", { name: "Try again" }).click();
  await expect(notice).toBeVisible();
  await page.close();
  // The browser releases the file a moment after the tab is closed.
  await tapUntil(
    second.getByRole("button", { name: "Try again" }),
    second.getByRole("heading", { name: "Select Branch" }),
  );
});

test("the app starts after an interrupted first start, even if the check of its files never answers", async ({
  page,
}) => {
  const largestFile = () =>
    page.evaluate(async () => {
      const root = await navigator.storage.getDirectory();
      const pool = await root.getDirectoryHandle("expo-sqlite", { create: true });
      await pool.getFileHandle("only", { create: true });
      let largest = 0;
      for await (const name of pool.keys()) {
        const { size } = await (await pool.getFileHandle(name)).getFile();
        largest = Math.max(largest, size);
      }
      return largest;
    });
  await page.goto("/demo");
  expect(await largestFile()).toBe(0);
  // Simulates a browser that never answers whether the files are in use: the first message to the
  // worker is dropped.
  await page.addInitScript(() => {
    const { postMessage } = Worker.prototype;
    let isFirst = true;
    Worker.prototype.postMessage = function (...sent: unknown[]) {
      if (!isFirst) Reflect.apply(postMessage, this, sent);
      isFirst = false;
    };
  });
  await page.goto("/");
  // Now the database has its tables.
  await expect.poll(largestFile).toBeGreaterThan(100_000);
});

test("a till waits while another page has its files open, and once more when the user tries again", async ({
  page,
  backend,
  context,
}) => {
  await bindBrowser(page, backend);
  // When the sign-in has ended, the device has stored its binding, also on a busy machine.
  await signInOnPage(page, backend, "bima");
  await page.goto("/demo");
  // Keeps the files open, as a page does for a moment after it was closed on a busy machine.
  const holder = await page.evaluateHandle(async () => {
    const workerSource = `onmessage = async () => {
      const root = await navigator.storage.getDirectory();
      const folder = await root.getDirectoryHandle("expo-sqlite");
      for await (const file of folder.values()) {
        while (!(await file.createSyncAccessHandle().catch(() => null)));
      }
      postMessage("held");
    }`;
    const worker = new Worker(URL.createObjectURL(new Blob([workerSource])));
    worker.postMessage("");
    await new Promise((resolve) => {
      worker.onmessage = resolve;
    });
    return worker;
  });
  const till = await context.newPage();
  await till.goto("/");
  const notice = till.getByRole("heading", { name: "The till's data can't be opened" });
  await expect(notice).toBeVisible();
  await till.getByRole("button", { name: "Try again" }).click();
  await expect(notice).toBeHidden();
  await holder.evaluate((worker) => worker.terminate());
  await signInOnPage(till, backend, "bima");
});
