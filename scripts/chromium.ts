import { existsSync } from "node:fs";
import path from "node:path";
import { chromium } from "@playwright/test";
import { type ProgramResult, runProgram } from "./run";

const PROGRAM_NAMES = [
  "chromium",
  "chromium-browser",
  "google-chrome",
  "google-chrome-stable",
  "chrome",
];

const ADVICE =
  "Install Chromium (`apt-get install chromium` or `npx playwright install chromium`), or name it with CHROMIUM_PATH.";

/**
 * Finds the browser for the tests: the one in CHROMIUM_PATH, else one on the PATH, else the one
 * that Playwright has installed.
 */
export function findChromium(): string | undefined {
  if (process.env.CHROMIUM_PATH) return process.env.CHROMIUM_PATH;
  const folders: string[] = (process.env.PATH ?? "").split(path.delimiter);
  const ending = process.platform === "win32" ? ".exe" : "";
  const installed = PROGRAM_NAMES.flatMap((name) =>
    folders.map((dir) => path.join(dir, name + ending)),
  );
  return [...installed, chromium.executablePath()].find((file) => existsSync(file));
}

/** Installs Chromium if it is missing. */
export async function installChromiumIfMissing(): Promise<ProgramResult> {
  if (!findChromium() && process.getuid?.() === 0) await installDebianChromium();
  if (!findChromium()) await runProgram("playwright", ["install", "chromium"]);
  return findChromium() ? { ok: true, output: "" } : { ok: false, output: ADVICE };
}

/**
 * Installs Debian's package. It also installs the libraries that Playwright's own browser needs but
 * doesn't bring.
 */
async function installDebianChromium(): Promise<void> {
  const settings = { DEBIAN_FRONTEND: "noninteractive" };
  await runProgram("apt-get", ["update"], settings);
  await runProgram(
    "apt-get",
    ["install", "--yes", "--no-install-recommends", "chromium"],
    settings,
  );
}
