import type { DemoBackend } from "../../demo/backend";

/** Waits until the app has sent no request for a moment (80 ms). */
export async function waitUntilQuiet({ requests }: DemoBackend): Promise<void> {
  let seen = -1;
  while (seen !== requests.length) {
    seen = requests.length;
    await new Promise((resolve) => setTimeout(resolve, 80));
  }
}
