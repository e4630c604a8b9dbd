import type { Page } from "@playwright/test";
import { startDemoBackend } from "../../demo/backend";
import { buildFolder } from "../../scripts/appBuild";
import { expect, storeValue, test } from "./device";

/** The device as a cashier left it who is signed in at the front terminal. */
async function signIn(page: Page): Promise<void> {
  const place = { terminalId: "11", terminalCode: "KMGKSR1", branchId: "B001" };
  const session = { ...place, userId: "2", username: "bima", loginAt: new Date().toISOString() };
  const binding = { ...place, branchName: "Kemang", tag: "kasir", boundAt: session.loginAt };
  await storeValue(page, "tamboru.session.current", JSON.stringify(session));
  await storeValue(page, "tamboru.terminal.binding", JSON.stringify(binding));
}

test("a signed-in device finds the backend again, and makes room for another one", async ({
  page,
}) => {
  const staticDir = buildFolder("web");
  const first = await startDemoBackend({ staticDir });
  await page.goto(first.url);
  await signIn(page);

  const sockets: string[] = [];
  page.on("websocket", (socket) => sockets.push(new URL(socket.url()).pathname));
  await page.reload();
  await expect.poll(() => sockets.sort()).toEqual(["/", "/wss-self-order"]);

  await first.close();
  const second = await startDemoBackend({ staticDir, port: Number(new URL(first.url).port) });
  await expect.poll(() => sockets.length).toBeGreaterThan(3);
  const dialog = page.getByRole("heading", { name: "was replaced by another login" });
  // The new sockets are still opening.
  await expect(async () => {
    second.signIn("bima", { terminalId: "11" });
    second.takeOver("KMGKSR1");
    await expect(dialog).toBeVisible({ timeout: 200 });
  }).toPass();
  await page.getByRole("button", { name: "Close" }).click();
  await expect(dialog).toBeHidden();
  await second.close();
});
