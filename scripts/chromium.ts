import { existsSync } from "node:fs";
import path from "node:path";
import { chromium } from "@playwright/test";
import { type RunResult, run } from "./run";

const NAMES = ["chromium", "chromium-browser", "google-chrome", "google-chrome-stable", "chrome"];

const ADVICE =
  "Install Chromium (`apt-get install chromium` or `npx playwright install chromium`), or name it with CHROMIUM_PATH.";

/** The browser for the tests: the one that is set, one on the PATH, or the test tool's own. */
export function findChromium(): string | undefined {
  if (process.env.CHROMIUM_PATH) return process.env.CHROMIUM_PATH;
  const folders: string[] = (process.env.PATH ?? "").split(path.delimiter);
  const ending = process.platform === "win32" ? ".exe" : "";
  const installed = NAMES.flatMap((name) => folders.map((dir) => path.join(dir, name + ending)));
  return [...installed, chromium.executablePath()].find((file) => existsSync(file));
}

/** Installs Chromium where there is none. */
export async function provideChromium(): Promise<RunResult> {
  if (!findChromium() && process.getuid?.() === 0) await installPackage();
  if (!findChromium()) await run("playwright", ["install", "chromium"]);
  return findChromium() ? { ok: true, output: "" } : { ok: false, output: ADVICE };
}

/** Debian's package brings the libraries along that the test tool's own browser lacks. */
async function installPackage(): Promise<void> {
  const settings = { DEBIAN_FRONTEND: "noninteractive" };
  await run("apt-get", ["update"], settings);
  await run("apt-get", ["install", "--yes", "--no-install-recommends", "chromium"], settings);
}
