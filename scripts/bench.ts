/**
 * Measures how much slower the app is than the framework and the database engine alone, and how
 * much slower it gets with many stored data. Results are ratios, so they are comparable between
 * machines.
 */

import { mkdtempSync, readFileSync } from "node:fs";
import { tmpdir } from "node:os";
import path from "node:path";
import { type Browser, chromium } from "@playwright/test";
import { startDemoBackend } from "../demo/backend";
import { buildIfStale, getBuildFolder } from "./appBuild";
import { measureCashier } from "./benchCashier";
import { measureHistory } from "./benchHistory";
import { measureMembers } from "./benchMembers";
import { measurePayment } from "./benchPayment";
import { findChromium, installChromiumIfMissing } from "./chromium";
import { type ProgramResult, runProgram } from "./run";

/**
 * How long the app waits at its start for a stored session, if the device has none. This time
 * doesn't depend on the machine, so it is subtracted.
 */
const SESSION_WAIT_MS = 1000;
const ROUNDS = 21;

const workFolder = mkdtempSync(path.join(tmpdir(), "tamboru-bench-"));

async function requireSuccess(step: Promise<ProgramResult>): Promise<void> {
  const { ok, output } = await step;
  if (!ok) throw new Error(output);
}

type BenchResult = { what: string; limit: number; ratio: number };

async function measureModules(): Promise<BenchResult[]> {
  const result = path.join(workFolder, "figures");
  const options = ["--roots", "tests/bench", "--testMatch", "**/*.bench.ts", "--runInBand"];
  await requireSuccess(runProgram("jest", options, { BENCH_RESULT: result }));
  const lines = readFileSync(result, "utf8").trim().split("\n");
  return lines.map((line) => JSON.parse(line));
}

async function measureStart(browser: Browser): Promise<number> {
  const emptyApp = path.join(workFolder, "empty-app");
  const exportArgs = ["--platform", "web", "--output-dir", emptyApp];
  await requireSuccess(
    runProgram("expo", ["export", ...exportArgs], { CI: "1" }, "tests/bench/emptyApp"),
  );

  const app = await startDemoBackend({ staticDir: getBuildFolder("web") });
  const empty = await startDemoBackend({ staticDir: emptyApp });
  const ours: number[] = [];
  const theirs: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    theirs.push(await timeToText(browser, empty.url, "Ready"));
    ours.push(await timeToText(browser, app.url, app.merchant.branches[0]?.name ?? ""));
  }
  await Promise.all([app.close(), empty.close()]);
  return (median(ours) - SESSION_WAIT_MS) / median(theirs);
}

/** The milliseconds from opening the address on a new device until the text appears. */
async function timeToText(browser: Browser, url: string, text: string): Promise<number> {
  const context = await browser.newContext();
  const page = await context.newPage();
  const begun = performance.now();
  await page.goto(url, { waitUntil: "commit" });
  // Checks every frame, because waiting for a locator checks only twice a second. While a spinner
  // is shown, the first screen isn't ready yet.
  await page.waitForFunction(
    (wanted) =>
      document.querySelector("#root")?.textContent?.includes(wanted) &&
      !document.querySelector('[role="progressbar"]'),
    text,
  );
  const elapsed = performance.now() - begun;
  await context.close();
  return elapsed;
}

function median(values: number[]): number {
  return [...values].sort((a, b) => a - b)[Math.floor(values.length / 2)] ?? Number.NaN;
}

function printResult({ what, limit, ratio }: BenchResult): void {
  console.log(`${ratio.toFixed(2)} (at most ${limit})  ${what}`);
}

type Measure<Result> = (browser: Browser) => Promise<Result>;

const asOneResult =
  (what: string, limit: number, measure: Measure<number>): Measure<BenchResult[]> =>
  async (browser) => [{ what, limit, ratio: await measure(browser) }];

/** The measurements in the browser, by name. `npm run bench history` runs only that one. */
const BROWSER_BENCHMARKS: Readonly<Record<string, Measure<BenchResult[]>>> = {
  cashier: async (browser) => {
    const { tap, opening } = await measureCashier(browser);
    const large = "with 2,000 dishes";
    return [
      { what: `a tap on a dish ${large} and 60 lines, against 20 and none`, limit: 2, ratio: tap },
      { what: `opening the cashier ${large}, against 20`, limit: 2, ratio: opening },
    ];
  },
  payment: asOneResult(
    "from a payment to its change, with 5,000 members and sales against none",
    1.5,
    measurePayment,
  ),
  members: asOneResult(
    "from a letter in the member search to the list, with 5,000 members against 50",
    2,
    measureMembers,
  ),
  history: asOneResult(
    "from the tap on the history to its list, with 100,000 stored sales against 300",
    1.5,
    measureHistory,
  ),
  start: asOneResult("first usable screen, against an empty app", 1.6, measureStart),
};

async function bench(wanted: readonly string[]): Promise<void> {
  if (wanted.length === 0)
    for (const benchResult of await measureModules()) printResult(benchResult);
  await requireSuccess(buildIfStale("web"));
  await requireSuccess(installChromiumIfMissing());
  const browser = await chromium.launch({ executablePath: findChromium() });
  for (const [benchmarkName, measure] of Object.entries(BROWSER_BENCHMARKS)) {
    if (wanted.length > 0 && !wanted.includes(benchmarkName)) continue;
    for (const benchResult of await measure(browser)) printResult(benchResult);
  }
  await browser.close();
}

bench(process.argv.slice(2));
