import { availableParallelism } from "node:os";
import { defineConfig } from "@playwright/test";
import { findChromium } from "./scripts/chromium";

export default defineConfig({
  testDir: "tests",
  globalSetup: "./tests/browser/buildWebApp.ts",
  outputDir: "test-results",
  fullyParallel: true,
  // Several devices take part in a test, so each worker needs two cores.
  workers: Math.min(4, Math.ceil(availableParallelism() / 2)),
  // Long enough for a busy machine.
  timeout: 90_000,
  expect: { timeout: 15_000 },
  forbidOnly: !!process.env.CI,
  reporter: "list",
  use: {
    viewport: { width: 1280, height: 800 },
    // The time zone of the branch in which the tests sell.
    timezoneId: "Asia/Jakarta",
    launchOptions: { executablePath: findChromium() },
  },
});
