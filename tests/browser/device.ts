import { test as base, type Page } from "@playwright/test";
import { type DemoBackend, startDemoBackend } from "../../demo/backend";
import { getBuildFolder } from "../../scripts/appBuild";

/** A test with a new device and a merchant's backend of its own, which also serves the app. */
export const test = base.extend<{ backend: DemoBackend }>({
  // biome-ignore lint/correctness/noEmptyPattern: the test tool reads the names in this pattern
  backend: async ({}, use) => {
    const backend = await startDemoBackend({ staticDir: getBuildFolder("web") });
    await use(backend);
    await backend.close();
  },
  baseURL: async ({ backend }, use) => use(backend.url),
});

export { expect } from "@playwright/test";

export const SIZES = [
  ["tablet", { width: 1280, height: 800 }],
  ["phone", { width: 390, height: 844 }],
] as const;

/**
 * Stores a value on the device, as an earlier run of the app would have. The app must have run
 * before, because it creates the store.
 */
export async function storeValue(page: Page, key: string, text: string): Promise<void> {
  await page.evaluate(
    ([name, value]) =>
      new Promise<void>((resolve, reject) => {
        const opening = indexedDB.open("tamboru");
        opening.onerror = () => reject(opening.error);
        opening.onsuccess = () => {
          const writing = opening.result.transaction("values", "readwrite");
          writing.objectStore("values").put(value, name);
          writing.oncomplete = () => resolve();
          writing.onerror = () => reject(writing.error);
        };
      }),
    [key, text],
  );
}
