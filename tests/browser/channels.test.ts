import { expect, test } from "./device";
import { bindBrowser, signInOnPage } from "./userSteps";

test("a signed-in device reconnects to the backend, and is signed out when another device takes over", async ({
  page,
  backend,
}) => {
  const { terminal } = await bindBrowser(page, backend);
  const sockets: string[] = [];
  page.on("websocket", (socket) => sockets.push(new URL(socket.url()).pathname));
  await signInOnPage(page, backend, "bima");
  await expect.poll(() => sockets.sort()).toEqual(["/", "/wss-self-order"]);

  await expect.poll(() => backend.countChannels()).toBe(2);
  backend.cutChannels();
  await expect.poll(() => sockets.length).toBeGreaterThan(3);
  const dialog = page.getByRole("heading", { name: "was replaced by another login" });
  // The new websockets may still be connecting, so the takeover is repeated until the message
  // arrives.
  await expect(async () => {
    backend.signIn("bima", { terminalId: terminal.id });
    backend.takeOver(terminal.code);
    await expect(dialog).toBeVisible({ timeout: 200 });
  }).toPass();
  await page.getByRole("button", { name: "Close" }).click();
  await expect(dialog).toBeHidden();
});
