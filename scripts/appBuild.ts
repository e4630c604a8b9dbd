import { existsSync, readdirSync, statSync, utimesSync, writeFileSync } from "node:fs";
import path from "node:path";
import { type ProgramResult, runProgram } from "./run";

export type Platform = "web" | "android";

const SOURCES = [
  "src",
  "assets",
  "index.ts",
  "app.json",
  ".env",
  "babel.config.js",
  "metro.config.js",
  "package-lock.json",
];

export function getBuildFolder(platform: Platform): string {
  return path.join("dist", platform);
}

/**
 * Whether the last build is complete and no source has changed since it began. Doesn't notice
 * changed environment variables.
 */
export function isBuilt(platform: Platform): boolean {
  const marker = completeMarkerOf(platform);
  return (
    existsSync(marker) && statSync(marker).mtimeMs > Math.max(...SOURCES.map(getLastChangeTime))
  );
}

/** Builds the app, unless the last build is still up to date. */
export async function buildIfStale(platform: Platform): Promise<ProgramResult> {
  return isBuilt(platform) ? { ok: true, output: "" } : buildApp(platform);
}

export async function buildApp(platform: Platform): Promise<ProgramResult> {
  const begun = new Date();
  const result = await runProgram(
    "expo",
    ["export", "--platform", platform, "--output-dir", getBuildFolder(platform)],
    { CI: "1", EXPO_NO_TELEMETRY: "1" },
  );
  if (result.ok) {
    writeFileSync(completeMarkerOf(platform), "");
    utimesSync(completeMarkerOf(platform), begun, begun);
  }
  return result;
}

/**
 * The file that marks a complete build. Each build first empties its folder, so an interrupted
 * build has no such file.
 */
function completeMarkerOf(platform: Platform): string {
  return path.join(getBuildFolder(platform), ".complete");
}

/**
 * When a source was last changed. Also checks folders, because removing a file only changes its
 * folder's time.
 */
function getLastChangeTime(source: string): number {
  const stats = statSync(source, { throwIfNoEntry: false });
  if (!stats) return 0;
  const contents = stats.isDirectory() ? readdirSync(source) : [];
  return Math.max(
    stats.mtimeMs,
    ...contents.map((name) => getLastChangeTime(path.join(source, name))),
  );
}
