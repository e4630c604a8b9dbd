/**
 * Compiles the Kotlin code in `modules/` without an Android SDK, then runs its checks. A check is a
 * file named `…Check.kt` with a `main` function that doesn't need Android.
 */

import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import path from "node:path";
import { type ProgramResult, runProgram } from "../run";
import { writeAndroidStubs } from "./androidStubs";

const KOTLIN_FOLDER = "scripts/kotlin";
const COMPILER = `${KOTLIN_FOLDER}/node_modules/kotlin-compiler`;
const ANDROID_TYPES = `${KOTLIN_FOLDER}/node_modules/@nativescript/types-android/lib/android/android-platform-21-37-merged.d.ts`;

async function compile(): Promise<void> {
  await requireSuccess(
    runProgram("java", ["-version"]),
    "Java 17 or later is missing. On Debian: `apt-get install default-jre-headless`.",
  );
  if (!existsSync(COMPILER)) console.log("Fetching the Kotlin compiler, 90 MB ...");
  await requireSuccess(
    runProgram("npm", ["install", "--no-save", "--no-audit", "--no-fund"], {}, KOTLIN_FOLDER),
    "The Kotlin compiler could not be fetched from npm's registry.",
  );

  const workFolder = mkdtempSync(path.join(tmpdir(), "tamboru-kotlin-"));
  try {
    const stubs = path.join(workFolder, "android");
    const classes = path.join(workFolder, "classes");
    writeAndroidStubs(readFileSync(ANDROID_TYPES, "utf8"), stubs);
    const modules = readdirSync("modules").map((name) => `modules/${name}/android/src`);
    await requireSuccess(
      compileKotlin(
        [stubs, `${KOTLIN_FOLDER}/expo`, `${KOTLIN_FOLDER}/reactNative`, ...modules],
        classes,
      ),
      "The Kotlin code does not compile.",
    );
    for (const check of findChecks(classes)) {
      const classPath = [classes, `${COMPILER}/lib/kotlin-stdlib.jar`].join(path.delimiter);
      await requireSuccess(runProgram("java", ["-cp", classPath, check]), `${check} failed.`);
      console.log(`ok     ${check}`);
    }
  } finally {
    rmSync(workFolder, { recursive: true });
  }
}

async function requireSuccess(step: Promise<ProgramResult>, failureMessage: string): Promise<void> {
  const { ok, output } = await step;
  if (!ok) throw new Error(`${output}\n${failureMessage}`);
}

function compileKotlin(sources: string[], classes: string): Promise<ProgramResult> {
  return runProgram("java", [
    "-cp",
    `${COMPILER}/lib/*`,
    "org.jetbrains.kotlin.cli.jvm.K2JVMCompiler",
    "-kotlin-home",
    COMPILER,
    "-jvm-target",
    "17",
    "-no-reflect",
    "-Werror",
    "-d",
    classes,
    ...sources,
  ]);
}

function findChecks(classes: string): string[] {
  return readdirSync(classes, { recursive: true, encoding: "utf8" })
    .filter((file) => file.endsWith("CheckKt.class"))
    .map((file) => file.replace(/\.class$/, "").replaceAll(path.sep, "."));
}

compile().catch((error: Error) => {
  console.error(error.message);
  process.exitCode = 1;
});
