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

/**
 * The Android app is only built for tests: as plain JavaScript, which Node can run, and without any
 * settings.
 */
const BUILD_OPTIONS = {
  web: { args: [], env: {} },
  android: {
    args: ["--no-bytecode", "--no-minify"],
    env: { EXPO_NO_CLIENT_ENV_VARS: "1" },
  },
};

const HERMES_FOLDERS: Partial<Record<NodeJS.Platform, string>> = {
  darwin: "osx-bin",
  linux: "linux64-bin",
  win32: "win64-bin",
};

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
  const { args, env } = BUILD_OPTIONS[platform];
  const exported = await runProgram(
    "expo",
    ["export", "--platform", platform, "--output-dir", getBuildFolder(platform), ...args],
    { CI: "1", EXPO_NO_TELEMETRY: "1", ...env },
  );
  const result = exported.ok && platform === "android" ? await compileForHermes() : exported;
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

/** Returns the file with the whole code of the Android app. */
export function findAndroidCode(): string {
  const folder = path.join(getBuildFolder("android"), "_expo/static/js/android");
  return path.join(folder, readdirSync(folder)[0] ?? "");
}

/**
 * Compiles the Android app's code, as the build of an installed app does. The compiler refuses what
 * Hermes, the JavaScript engine on Android, doesn't know, such as some regular expressions.
 */
function compileForHermes(): Promise<ProgramResult> {
  const folder = path.resolve("node_modules/hermes-compiler/hermesc");
  const compiler = path.join(folder, HERMES_FOLDERS[process.platform] ?? "", "hermesc");
  const output = path.join(getBuildFolder("android"), "app.hbc");
  return runProgram(compiler, ["-O0", "-w", "-emit-binary", "-out", output, findAndroidCode()]);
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
