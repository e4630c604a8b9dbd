import { buildIfStale } from "./appBuild";
import { installChromiumIfMissing } from "./chromium";
import { type ProgramResult, runProgram } from "./run";
import { runBrowserTests, runUnitTests, type TestCounts } from "./testRuns";

const failedSteps: string[] = [];
const total: TestCounts = { passed: 0, failed: 0, skipped: 0 };

/** Runs a step and prints its result in one line. If it fails, all its output is printed. */
async function runStep<Result extends ProgramResult>(
  name: string,
  work: () => Promise<Result>,
): Promise<Result> {
  const begun = Date.now();
  const result = await work();
  const seconds = ((Date.now() - begun) / 1000).toFixed(1);
  console.log(`${result.ok ? "ok    " : "FAILED"} ${name} (${seconds} s)`);
  if (!result.ok) {
    failedSteps.push(name);
    console.log(`\n${result.output.trim()}\n`);
  }
  return result;
}

async function runTestStep(name: string, work: typeof runUnitTests): Promise<void> {
  const { counts } = await runStep(name, work);
  total.passed += counts.passed;
  total.failed += counts.failed;
  total.skipped += counts.skipped;
}

async function check(): Promise<void> {
  const [web, chromium] = await Promise.all([
    runStep("Web app", () => buildIfStale("web")),
    runStep("Chromium", installChromiumIfMissing),
    runStep("Types for Android", () => runProgram("tsc", ["--project", "tsconfig.json"])),
    runStep("Types for the browser", () => runProgram("tsc", ["--project", "tsconfig.web.json"])),
    runStep("Lint and format", () =>
      runProgram("biome", ["ci", "--colors=off", "--error-on-warnings", "."]),
    ),
    runStep("Android bundle", () => buildIfStale("android")),
    runTestStep("Unit tests", runUnitTests),
  ]);
  // The browser tests run last and alone: on a busy machine, they would fail because the app is
  // slow.
  if (web.ok && chromium.ok) await runTestStep("Browser tests", runBrowserTests);

  if (failedSteps.length > 0) {
    console.log(`\nFailed: ${failedSteps.join(", ")}`);
    process.exitCode = 1;
  }
  const skipped = total.skipped > 0 ? `, ${total.skipped} skipped` : "";
  console.log(`\n${total.passed} passed, ${total.failed} failed${skipped}`);
}

check();
