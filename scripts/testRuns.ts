import { existsSync, mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import path from "node:path";
import { findChromium } from "./chromium";
import { type ProgramResult, runProgram } from "./run";

export type TestCounts = { passed: number; failed: number; skipped: number };

type TestRun = ProgramResult & { counts: TestCounts };

export function runUnitTests(): Promise<TestRun> {
  return runTests(
    (report) => runProgram("jest", ["--json", `--outputFile=${report}`]),
    (report) => ({
      passed: report.numPassedTests,
      // Jest reports no failed test for a file that can't be loaded, so the file itself is counted
      // as one.
      failed: report.numFailedTests + report.numRuntimeErrorTestSuites,
      skipped: report.numPendingTests + report.numTodoTests,
    }),
  );
}

export function runBrowserTests(): Promise<TestRun> {
  return runTests(
    (report) =>
      runProgram("playwright", ["test", "--reporter=dot,json"], {
        CHROMIUM_PATH: findChromium() ?? "",
        PLAYWRIGHT_JSON_OUTPUT_FILE: report,
      }),
    ({ stats, errors }) => ({
      passed: stats.expected + stats.flaky,
      failed: stats.unexpected + errors.length,
      skipped: stats.skipped,
    }),
  );
}

/**
 * Runs tests and reads the counts from the runner's own report. A run without any test counts as
 * failed.
 */
async function runTests(
  runner: (reportFile: string) => Promise<ProgramResult>,
  // biome-ignore lint/suspicious/noExplicitAny: each runner's report has its own form.
  count: (report: any) => TestCounts,
): Promise<TestRun> {
  const folder = mkdtempSync(path.join(tmpdir(), "tamboru-tests-"));
  const file = path.join(folder, "report.json");
  const { ok, output } = await runner(file);
  const counts = existsSync(file)
    ? count(JSON.parse(readFileSync(file, "utf8")))
    : { passed: 0, failed: 0, skipped: 0 };
  rmSync(folder, { recursive: true });
  const hasRun = counts.passed + counts.failed > 0;
  return { ok: ok && hasRun, output: hasRun ? output : `${output}\nNo test ran.`, counts };
}
