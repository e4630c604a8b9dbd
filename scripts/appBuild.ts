import {
  existsSync,
  readdirSync,
  readFileSync,
  statSync,
  utimesSync,
  writeFileSync,
} from "node:fs";
import path from "node:path";
import { parseEnv } from "node:util";
import { type ProgramResult, runProgram } from "./run";

export type Platform = "web" | "android";

const SOURCES = [
  "src",
  "assets",
  "index.ts",
  "app.json",
  "babel.config.js",
  "metro.config.js",
  "package-lock.json",
];

/** The files from which Expo reads settings for a build. Each replaces those of the files before. */
const SETTINGS_FILES = [".env", ".env.production", ".env.local", ".env.production.local"];

export function getBuildFolder(platform: Platform): string {
  return path.join("dist", platform);
}

/**
 * Whether the last build is complete, has the present settings, and no source has changed since it
 * began.
 */
export function isBuilt(platform: Platform): boolean {
  const marker = completeMarkerOf(platform);
  return (
    existsSync(marker) &&
    readFileSync(marker, "utf8") === readSettings() &&
    statSync(marker).mtimeMs > Math.max(...SOURCES.map(getLastChangeTime))
  );
}

/** Builds the app, unless the last build is still up to date. */
export async function buildIfStale(platform: Platform): Promise<ProgramResult> {
  return isBuilt(platform) ? { ok: true, output: "" } : buildApp(platform);
}

export async function buildApp(platform: Platform): Promise<ProgramResult> {
  const begun = new Date();
  const settings = readSettings();
  const result = await runProgram(
    "expo",
    ["export", "--platform", platform, "--output-dir", getBuildFolder(platform)],
    { CI: "1", EXPO_NO_TELEMETRY: "1" },
  );
  if (result.ok) {
    writeFileSync(completeMarkerOf(platform), settings);
    utimesSync(completeMarkerOf(platform), begun, begun);
  }
  return result;
}

/** The settings that the app's code can read, as one text. */
function readSettings(): string {
  const files = SETTINGS_FILES.filter((file) => existsSync(file));
  const stored = files.map((file) => parseEnv(readFileSync(file, "utf8")));
  const settings = Object.entries(Object.assign({}, ...stored, process.env));
  return JSON.stringify(settings.filter(([name]) => name.startsWith("EXPO_PUBLIC_")).sort());
}

/**
 * The file that marks a complete build, and contains its settings. Each build first empties its
 * folder, so an interrupted build has no such file.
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
