import type { DemoBackend } from "../../demo/backend";

/** Waits until the app sends no more requests by itself. */
export async function waitUntilQuiet({ requests }: DemoBackend): Promise<void> {
  let seen = -1;
  while (seen !== requests.length) {
    seen = requests.length;
    await new Promise((resolve) => setTimeout(resolve, 80));
  }
}
